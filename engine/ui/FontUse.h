#pragma once

class Font;
class Graphic;

/// Lets texts be built again when the atlas that holds their glyphs has started anew.
namespace FontUse
{
/// For texts, while they are enabled.
void Add(Graphic& text);
void Remove(Graphic& text);
/// A mesh refers to glyphs of the font from now on.
void Note(const Font& font);
/// For the rebuild pass: marks all texts if an atlas has started anew since the last call. Tells whether it did.
bool MarkStale();
} // namespace FontUse
