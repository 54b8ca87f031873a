/*
 * Remembers which fonts meshes have used since the last Reset phase, and the generation of each,
 * so that MarkStale can notice a change and mark the registered texts for a rebuild.
 */
#include "engine/ui/FontUse.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/rendering/text/Font.h"
#include "engine/ui/Graphic.h"

#include <unordered_set>

namespace
{
struct Used
{
    Ref<const Font> font;
    std::uint32_t generation;
};

std::vector<Used> s_used;
std::unordered_set<Graphic*> s_texts;

const AtStart s_added = [] { Frame::Add(Phase::Reset, [] { s_used.clear(); }); };
} // namespace

void FontUse::Add(Graphic& text)
{
    s_texts.insert(&text);
}

void FontUse::Remove(Graphic& text)
{
    s_texts.erase(&text);
}

void FontUse::Note(const Font& font)
{
    // One entry per font is enough. The generation noted first stays, so a change after it still
    // shows.
    for (const Used& used : s_used)
        if (used.font.get() == &font)
            return;
    s_used.push_back({&font, font.generation()});
}

bool FontUse::MarkStale()
{
    bool stale = false;
    // The exchange stores the current generation while the old one is compared, so a change is
    // reported once.
    for (Used& used : s_used)
        if (used.font && std::exchange(used.generation, used.font->generation()) != used.font->generation())
            stale = true;
    if (stale)
        for (Graphic* text : s_texts)
            text->SetVerticesDirty();
    return stale;
}
