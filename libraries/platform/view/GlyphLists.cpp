/*
 * Compiles display lists for single glyphs of a Font: a one-bit bitmap drawn at the raster
 * position, or an outline that GLU cuts into triangles. Each list ends by moving on by the
 * advance, so calling several in turn sets a text. An OpenGL context must be current.
 */
#include "platform/view/Font.h"
#include "platform/view/OpenGL.h"

#include <algorithm>
#include <deque>

namespace platform
{

namespace
{

using Vertex = std::array<double, 3>;

struct Tessellation
{
    /// The tessellator keeps their addresses.
    std::deque<Vertex> vertices;
    // Three entries in a row make a triangle.
    std::vector<Vertex> triangles;
};

std::vector<Vertex> Triangulate(const GlyphOutline& outline)
{
    GLUtesselator* tessellator = gluNewTess();
    if (!tessellator)
        return {};
    const auto listen = [&](GLenum event, auto* callback)
    { gluTessCallback(tessellator, event, reinterpret_cast<_GLUfuncptr>(callback)); };
    // Who listens for edge flags gets neither fans nor strips.
    listen(
        GLU_TESS_EDGE_FLAG, +[](GLboolean) {});
    listen(
        GLU_TESS_VERTEX_DATA, +[](Vertex* vertex, Tessellation* result) { result->triangles.push_back(*vertex); });
    // Called where contours meet or cross and a new vertex is needed. Without this callback GLU
    // fails on such outlines.
    listen(
        GLU_TESS_COMBINE_DATA,
        +[](double* at, void**, float*, Vertex** vertex, Tessellation* result) {
            *vertex = &result->vertices.emplace_back(Vertex{at[0], at[1], 0});
        });
    gluTessProperty(tessellator, GLU_TESS_WINDING_RULE, GLU_TESS_WINDING_NONZERO);
    gluTessNormal(tessellator, 0, 0, 1);

    Tessellation result;
    gluTessBeginPolygon(tessellator, &result);
    for (const auto& contour : outline.contours)
    {
        gluTessBeginContour(tessellator);
        for (const auto& [x, y] : contour)
        {
            // GLU reads the position from the second argument and hands the third to the vertex
            // callback. A deque keeps both addresses valid as it grows.
            Vertex& vertex = result.vertices.emplace_back(Vertex{x, y, 0});
            gluTessVertex(tessellator, vertex.data(), &vertex);
        }
        gluTessEndContour(tessellator);
    }
    gluTessEndPolygon(tessellator);
    gluDeleteTess(tessellator);
    return std::move(result.triangles);
}

} // namespace

void BuildBitmapList(const Font& font, char32_t character, unsigned list)
{
    const GlyphImage& image = font.GetImage(character, Font::Edges::Sharp);
    // Mesa takes a bitmap without area for a lack of memory.
    const int width = std::max(image.size.x, 1), height = std::max(image.size.y, 1);
    const int rowBytes = (width + 7) / 8;
    std::vector<GLubyte> bits(static_cast<std::size_t>(rowBytes * height));
    // OpenGL wants the bottom row first, so with a height of 12 row 0 goes to row 11. The pixel x
    // = 10 sets 0x20 in byte 1. An image without area skips the loops and leaves one clear bit.
    for (int y = 0; y < image.size.y; ++y)
        for (int x = 0; x < image.size.x; ++x)
            if (image.coverage[y * width + x])
                bits[(height - 1 - y) * rowBytes + x / 8] |= 0x80 >> x % 8;

    glPushClientAttrib(GL_CLIENT_PIXEL_STORE_BIT);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    glNewList(list, GL_COMPILE);
    // The bits are read while the list is compiled, so they may go afterwards. A height of 12 with
    // the corner at 9 puts 3 rows below the baseline.
    glBitmap(width, height, float(-image.corner.x), float(height - image.corner.y), float(image.advance), 0,
             bits.data());
    glEndList();
    glPopClientAttrib();
}

GlyphMetrics BuildOutlineList(const Font& font, char32_t character, unsigned list)
{
    const GlyphOutline outline = font.GetOutline(character);
    const std::vector<Vertex> triangles = Triangulate(outline);
    glNewList(list, GL_COMPILE);
    glNormal3f(0, 0, 1);
    glBegin(GL_TRIANGLES);
    for (const Vertex& vertex : triangles)
        glVertex3dv(vertex.data());
    glEnd();
    // Stays outside glBegin and glEnd, where OpenGL forbids matrix changes.
    glTranslatef(outline.metrics.advanceX, outline.metrics.advanceY, 0);
    glEndList();
    return outline.metrics;
}

} // namespace platform
