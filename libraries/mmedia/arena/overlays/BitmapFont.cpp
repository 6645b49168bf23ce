#include "mmedia/arena/overlays/BitmapFont.h"

#include "mmedia/scene/OpenGL.h"

namespace mmedia
{

BitmapFont::~BitmapFont()
{
    for (const auto& [unit, list] : m_lists)
        glDeleteLists(list, 1);
}

void BitmapFont::Draw(std::wstring_view text)
{
    for (const wchar_t unit : text)
    {
        unsigned& list = m_lists[unit];
        if (list == 0)
        {
            list = glGenLists(1);
            BuildBitmapList(*this, unit, list);
        }
        glCallList(list);
    }
}

void BitmapFont::DrawAt(float x, float y, std::wstring_view text)
{
    glRasterPos2f(x, y);
    Draw(text);
}

} // namespace mmedia
