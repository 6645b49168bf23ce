#pragma once

#include "mmedia/scene/SceneTypes.h"
#include "platform/view/GLSurface.h"
#include "platform/view/OpenGL.h"

#include <initializer_list>

/// OpenGL for the sources of the view, with brackets that close also when an exception passes.
namespace mmedia
{

KX_USE_OPENGL

class Bracket
{
public:
    Bracket() = default;
    Bracket(const Bracket&) = delete;
    Bracket& operator=(const Bracket&) = delete;
};

/// The vertices of its scope make one primitive.
class Primitive : Bracket
{
public:
    explicit Primitive(GLenum mode) { glBegin(mode); }
    ~Primitive() { glEnd(); }
};

/// Selects a matrix stack and pushes it. Leaves the model-view stack selected at the end.
class SavedMatrix : Bracket
{
public:
    explicit SavedMatrix(GLenum stack = GL_MODELVIEW) : m_stack(stack)
    {
        glMatrixMode(stack);
        glPushMatrix();
    }
    ~SavedMatrix()
    {
        glMatrixMode(m_stack);
        glPopMatrix();
        glMatrixMode(GL_MODELVIEW);
    }

private:
    GLenum m_stack;
};

class SavedAttributes : Bracket
{
public:
    explicit SavedAttributes(GLbitfield groups = GL_ALL_ATTRIB_BITS) { glPushAttrib(groups); }
    ~SavedAttributes() { glPopAttrib(); }
};

class SavedClientAttributes : Bracket
{
public:
    SavedClientAttributes() { glPushClientAttrib(GL_CLIENT_ALL_ATTRIB_BITS); }
    ~SavedClientAttributes() { glPopClientAttrib(); }
};

/// For its scope, the rows of pictures that go to or come from OpenGL have no padding.
class TightRows : SavedClientAttributes
{
public:
    TightRows()
    {
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_PACK_ROW_LENGTH, 0);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
};

inline void Vertex(const Point3d& point)
{
    glVertex3fv(point.GetCoordinates());
}

inline void Normal(const Point3d& normal)
{
    glNormal3fv(normal.GetCoordinates());
}

inline void SetColor(const RgbColor& color, float alpha)
{
    glColor4f(color[0], color[1], color[2], alpha);
}

inline void Translate(const Point3d& offset)
{
    glTranslatef(offset.x, offset.y, offset.z);
}

/// OpenGL takes its matrices column by column.
inline void MultiplyMatrix(Matrix matrix)
{
    matrix.Transpose();
    glMultMatrixf(matrix.values.data());
}

inline void MultiplyMatrix(DoubleMatrix matrix)
{
    matrix.Transpose();
    glMultMatrixd(matrix.values.data());
}

inline void DrawFlat(GLenum mode, std::initializer_list<Point2d> points)
{
    const Primitive primitive(mode);
    for (const Point2d& point : points)
        glVertex2f(point.x, point.y);
}

inline void SetEnabled(std::initializer_list<GLenum> capabilities, bool isEnabled)
{
    for (const GLenum capability : capabilities)
        if (isEnabled)
            glEnable(capability);
        else
            glDisable(capability);
}

inline void BlendBySourceAlpha()
{
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
}

inline GLint GetInteger(GLenum name)
{
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

/// x, y, width and height.
inline std::array<GLint, 4> GetGLViewport()
{
    std::array<GLint, 4> viewport{};
    glGetIntegerv(GL_VIEWPORT, viewport.data());
    return viewport;
}

/// 1, the background, where there is no such pixel.
inline float ReadDepth(int x, int y)
{
    float depth = 1;
    glReadPixels(x, y, 1, 1, GL_DEPTH_COMPONENT, GL_FLOAT, &depth);
    return depth;
}

/// Of the current context; false without one.
inline bool HasGLVersion(int major, int minor)
{
    const GLubyte* version = platform::GetCurrentGLContext() ? glGetString(GL_VERSION) : nullptr;
    return version && version[0] && version[1] &&
           std::pair(version[0] - '0', version[2] - '0') >= std::pair(major, minor);
}

} // namespace mmedia
