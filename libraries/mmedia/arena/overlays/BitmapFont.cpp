/*
 * Draws text by calling one OpenGL display list per character, builds missing lists on the way and
 * deletes them with the font.
 */
#include "mmedia/arena/overlays/BitmapFont.h"

#include "mmedia/scene/OpenGL.h"

namespace mmedia
{

BitmapFont::~BitmapFont()
{
    for (const auto& [character, list] : m_lists)
        glDeleteLists(list, 1);
}

void BitmapFont::Draw(std::wstring_view text)
{
    for (const char32_t character : platform::GetCharacters(text))
    {
        // A new entry starts as 0, which is no valid list name in OpenGL, so 0 means not yet
        // built.
        unsigned& list = m_lists[character];
        if (list == 0)
        {
            list = glGenLists(1);
            BuildBitmapList(*this, character, list);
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
