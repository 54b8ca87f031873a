/*
 * Reads a text with tags into one TextCharacter for each character, so that indices into the text
 * stay valid throughout the layout. ReadRichText handles the common tags and, for mesh texts,
 * passes the others to MeshTags, which records changes of look and sprites by character index.
 * ReadMarkup then walks over the characters and the recorded looks together, merges them with the
 * base style, and finally turns the noted places into sprite boxes.
 */
#include "engine/ui/TextMarkup.h"

#include "engine/io/Utf8.h"
#include "engine/rendering/text/RichText.h"

#include <charconv>

namespace
{
/// What text-mesh texts know beyond the common tags. Each change is noted with the character it begins at.
class MeshTags
{
public:
    // State of lines and links from one character on, until the next Look begins. A link of -1
    // means none.
    struct Look
    {
        std::size_t from = 0;
        bool underlined = false;
        bool struckThrough = false;
        std::int16_t link = -1;
    };
    struct Picture
    {
        std::size_t at;
        std::int16_t sprite;
        bool tinted;
    };

    MeshTags(const std::vector<RichCharacter>& characters, std::vector<TextLink>* links,
             const SpriteFinder* sprites)
        : m_characters(characters)
        , m_links(links)
        , m_sprites(sprites)
    {
    }

    // Each known tag copies the latest look, changes one property and adds it to the list. There
    // is no stack: one closing tag ends the property however often it was opened. False leaves the
    // tag unrecognised.
    bool Read(std::string_view tag)
    {
        Look look = looks.back();
        // The number of characters read so far is the position of the tag, so m_characters has to
        // be the very list that the reader is filling.
        look.from = m_characters.size();
        if (tag == "u" || tag == "/u")
            look.underlined = tag == "u";
        else if (tag == "s" || tag == "/s")
            look.struckThrough = tag == "s";
        else if (tag == "/link")
            look.link = -1;
        else if (tag.starts_with("link="))
        {
            std::string_view id = tag.substr(5);
            // The size check keeps a lone quotation mark as the id instead of stripping it twice.
            if (id.size() >= 2 && id.front() == '"' && id.back() == '"')
                id = id.substr(1, id.size() - 2);
            // Links are counted even when nobody collects them, so characters get the same link
            // index either way.
            look.link = static_cast<std::int16_t>(m_count++);
            if (m_links)
                m_links->push_back({std::string(id), {}});
        }
        else
            return tag.starts_with("sprite") && ReadSprite(tag);
        looks.push_back(look);
        return true;
    }

    // The first entry covers the text from its start, so the list is never empty and back() is
    // always valid.
    std::vector<Look> looks{Look()};
    std::vector<Picture> pictures;

private:
    // Takes a number from the tag's own value or from `index`; the whole value must be numeric.
    // Otherwise the finder is asked for `name`, or for the value itself if there is no name: "7"
    // is index 7, but "7a" is looked up as a name. Whether the index exists in the sprite list is
    // left to the layout.
    bool ReadSprite(std::string_view tag)
    {
        std::string_view index = TagValue(tag, "sprite"), name = TagValue(tag, "name");
        if (index.empty())
            index = TagValue(tag, "index");
        int sprite = -1;
        auto [end, error] = std::from_chars(index.data(), index.data() + index.size(), sprite);
        if (index.empty() || error != std::errc() || end != index.data() + index.size())
            sprite = m_sprites ? (*m_sprites)(name.empty() ? index : name) : -1;
        if (sprite < 0 || sprite > INT16_MAX)
            return false;
        pictures.push_back(
            {m_characters.size(), static_cast<std::int16_t>(sprite), TagValue(tag, "tint") == "1"});
        return true;
    }

    const std::vector<RichCharacter>& m_characters;
    std::vector<TextLink>* m_links;
    const SpriteFinder* m_sprites;
    int m_count = 0; ///< of links
};
} // namespace

void ReadMarkup(std::string_view text, const TextStyle& base, MarkupKind kind,
                std::vector<TextCharacter>& characters, std::vector<TextLink>* links,
                const SpriteFinder* sprites)
{
    // Kept between calls to reuse its memory. Calls must not overlap, so a sprite finder must not
    // read markup itself.
    static std::vector<RichCharacter> s_read;
    if (links)
        links->clear();
    MeshTags more(s_read, links, sprites);
    TagReader others = [&](std::string_view tag) { return more.Read(tag); };
    ReadRichText(text, kind != MarkupKind::None, s_read, kind == MarkupKind::Mesh ? &others : nullptr);

    Color32 color = ToColor32(base.color);
    characters.assign(s_read.size(), {});
    auto look = more.looks.begin();
    for (std::size_t i = 0; i < s_read.size(); ++i)
    {
        // Of several changes at the same place the last one wins, as it already contains those
        // before it.
        while (look + 1 != more.looks.end() && (look + 1)->from <= i)
            ++look;
        const RichCharacter& read = s_read[i];
        TextCharacter& character = characters[i];
        character.code = read.character;
        character.size = read.size > 0 ? static_cast<float>(read.size) : base.size;
        // The styles are joined as bits: tags can add bold or italics to the base style but not
        // take them away.
        character.style = static_cast<FontStyle>(static_cast<int>(read.style) | static_cast<int>(base.style));
        character.color = read.hasColor ? read.color : color;
        if (read.hasColor) // so that the whole text can fade
            character.color.a = static_cast<std::uint8_t>(read.color.a * color.a / 255);
        character.underlined = look->underlined;
        character.struckThrough = look->struckThrough;
        character.link = look->link;
        if (read.boxWidth > 0)
        {
            character.kind = TextCharacter::Box;
            // The width in the markup is a ratio: height 20 and width 0.5 give a box of 10 by 20.
            character.box = {read.boxHeight * read.boxWidth, read.boxHeight};
        }
        else if (read.isMarkup)
            character.kind = TextCharacter::Hidden;
        else if (character.link >= 0 && links)
            Utf8::Append((*links)[character.link].text, read.character);
    }
    // This has to follow the loop, which hides the tag's characters; one of them becomes visible
    // again as the box. Its size is still zero and is set by the layout.
    for (const MeshTags::Picture& picture : more.pictures)
    {
        characters[picture.at].kind = TextCharacter::Box;
        characters[picture.at].sprite = picture.sprite;
        characters[picture.at].tinted = picture.tinted;
    }
}
