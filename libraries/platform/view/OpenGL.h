/*
 * Names the OpenGL and GLU functions in two lists and expands each list twice. The first expansion
 * makes an import for every name inside namespace platform, tied to the library that holds it. The
 * second, KX_USE_OPENGL, makes using declarations, so that drawing code calls the imports by their
 * plain names. The prototypes of the system headers stay visible globally, which is why a name
 * absent from the lists still compiles.
 */
#pragma once

#include "platform/Import.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glu.h>

/// The functions of OpenGL and GLU, each bound at its first call. For sources alone. A namespace
/// that draws says KX_USE_OPENGL once; a function that the lists below lack is a link error.

// clang-format off
#define KX_GL_FUNCTIONS(F) \
    F(glActiveTexture) F(glBegin) F(glBindFramebufferEXT) F(glBindRenderbufferEXT) F(glBindTexture) F(glBitmap) \
    F(glBlendColor) F(glBlendFunc) F(glBlitFramebufferEXT) F(glCallList) F(glCallLists) \
    F(glCheckFramebufferStatusEXT) F(glClear) F(glClearColor) F(glColor3d) F(glColor3f) F(glColor3fv) F(glColor3ub) \
    F(glColor4d) F(glColor4f) F(glColor4fv) F(glColor4ub) F(glColorMaterial) F(glCullFace) \
    F(glDeleteFramebuffersEXT) F(glDeleteLists) F(glDeleteRenderbuffersEXT) F(glDeleteTextures) F(glDepthFunc) \
    F(glDepthMask) F(glDepthRange) F(glDisable) F(glDrawPixels) F(glEnable) F(glEnd) F(glEndList) F(glFinish) \
    F(glFlush) F(glFramebufferRenderbufferEXT) F(glFramebufferTexture2DEXT) F(glFrontFace) F(glGenFramebuffersEXT) \
    F(glGenLists) F(glGenRenderbuffersEXT) F(glGenTextures) F(glGetBooleanv) F(glGetDoublev) F(glGetError) \
    F(glGetFloatv) F(glGetIntegerv) F(glGetRenderbufferParameterivEXT) F(glGetString) F(glGetTexImage) \
    F(glGetMultisamplefv) F(glGetTexLevelParameteriv) \
    F(glInitNames) F(glIsEnabled) F(glIsList) F(glIsTexture) F(glLightModelf) F(glLightModelfv) F(glLightModeli) \
    F(glLightf) F(glLightfv) F(glLineStipple) F(glLineWidth) F(glListBase) F(glLoadIdentity) F(glLoadMatrixd) \
    F(glLoadMatrixf) F(glLoadName) F(glLogicOp) F(glMaterialf) F(glMaterialfv) F(glMatrixMode) F(glMultMatrixd) \
    F(glMultMatrixf) F(glNewList) F(glNormal3d) F(glNormal3dv) F(glNormal3f) F(glNormal3fv) F(glOrtho) \
    F(glPixelStorei) F(glPointSize) F(glPolygonMode) F(glPolygonOffset) F(glPopAttrib) F(glPopClientAttrib) \
    F(glPopMatrix) F(glPushAttrib) F(glPushClientAttrib) F(glPushMatrix) F(glPushName) F(glRasterPos2f) \
    F(glRasterPos2i) F(glRasterPos3f) F(glReadBuffer) F(glReadPixels) F(glRectf) F(glRenderMode) \
    F(glRenderbufferStorageEXT) F(glRenderbufferStorageMultisampleEXT) F(glRotated) F(glRotatef) F(glScaled) \
    F(glScalef) F(glScissor) F(glSelectBuffer) F(glTexCoord2f) F(glTexEnvfv) F(glTexEnvi) F(glTexGeni) \
    F(glTexImage2D) F(glTexParameteri) F(glTranslated) F(glTranslatef) F(glVertex2d) F(glVertex2f) F(glVertex2i) \
    F(glVertex3d) F(glVertex3dv) F(glVertex3f) F(glVertex3fv) F(glVertex3i) F(glViewport) F(glWindowPos2i)
// GLU has a list of its own because its functions come from another library. A new function
// belongs in the list whose library exports it; both expansions then pick it up.
#define KX_GLU_FUNCTIONS(F) \
    F(gluCylinder) F(gluDeleteQuadric) F(gluDeleteTess) F(gluDisk) F(gluLookAt) F(gluNewQuadric) F(gluNewTess) \
    F(gluOrtho2D) F(gluPartialDisk) F(gluPickMatrix) F(gluProject) F(gluQuadricDrawStyle) F(gluQuadricNormals) \
    F(gluQuadricOrientation) F(gluSphere) F(gluTessBeginContour) F(gluTessBeginPolygon) F(gluTessCallback) \
    F(gluTessEndContour) F(gluTessEndPolygon) F(gluTessNormal) F(gluTessProperty) F(gluTessVertex) F(gluUnProject)
// clang-format on

#define KX_USE_GL_FUNCTION(name) using ::platform::name;
// Unqualified lookup stops at the nearest namespace that knows a name, so inside the namespace
// that says this, the imports hide the global prototypes. The expansion brings its own semicolons.
#define KX_USE_OPENGL KX_GL_FUNCTIONS(KX_USE_GL_FUNCTION) KX_GLU_FUNCTIONS(KX_USE_GL_FUNCTION)

namespace platform
{

inline constexpr char glLibrary[] = "libGL.so.1";
inline constexpr char gluLibrary[] = "libGLU.so.1";

// The lists hand their macro a name alone, so this wrapper and the next supply the library.
#define KX_IMPORT_GL(name) KX_IMPORT(glLibrary, name)
#define KX_IMPORT_GLU(name) KX_IMPORT(gluLibrary, name)
// Has to be expanded inside this namespace, because KX_USE_GL_FUNCTION refers to ::platform::name.
KX_GL_FUNCTIONS(KX_IMPORT_GL)
KX_GLU_FUNCTIONS(KX_IMPORT_GLU)

} // namespace platform
