#pragma once

class Font;
class Graphic;

/// Rebuilds texts after the atlas with their glyphs was cleared.
namespace FontUse
{
/// Adds a text, while it is enabled.
void Add(Graphic& text);
void Remove(Graphic& text);
/// Notes that a mesh refers to glyphs of the font.
void Note(const Font& font);
/// For the rebuild pass: marks all texts if an atlas was cleared since the last call, and returns that.
bool MarkStale();
} // namespace FontUse
