#include "engine/ui/TextMarkup.h"

#include "engine/io/Utf8.h"
#include "engine/ui/HtmlColor.h"

#include <charconv>

namespace
{
/// A plain number, or "120%" and "+4" of what there is.
bool ReadSize(std::string_view text, float now, float& size)
{
    bool relative = text.starts_with('+') || text.starts_with('-'), percent = text.ends_with('%');
    if (text.starts_with('+'))
        text.remove_prefix(1);
    if (percent)
        text.remove_suffix(1);
    float value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return false;
    value = percent ? now * value / 100 : relative ? now + value : value;
    if (!std::isfinite(value) || value < 0)
        return false;
    size = std::min(value, 1000.0f);
    return true;
}

std::string_view Unquoted(std::string_view text)
{
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        return text.substr(1, text.size() - 2);
    return text;
}

/// What is said of an attribute: "width" of `quad size=20 width=1`.
std::string_view Attribute(std::string_view tag, std::string_view name)
{
    for (std::size_t at = tag.find(name); at != std::string_view::npos; at = tag.find(name, at + 1))
    {
        std::size_t value = at + name.size();
        if (at == 0 || tag[at - 1] != ' ' || value >= tag.size() || tag[value] != '=')
            continue;
        std::string_view rest = tag.substr(value + 1);
        char quote = rest.empty() ? ' ' : rest[0];
        std::size_t end = quote == '"' || quote == '\'' ? rest.find(quote, 1) : rest.find(' ');
        return Unquoted(rest.substr(0, quote == '"' || quote == '\'' ? end + 1 : end));
    }
    return {};
}

class Reader
{
public:
    Reader(const TextStyle& base, MarkupKind kind, std::vector<TextLink>* links, const SpriteFinder* sprites)
        : m_kind(kind)
        , m_links(links)
        , m_sprites(sprites)
        , m_base(base)
        , m_colors{base.color}
        , m_sizes{base.size}
    {
    }

    void Read(std::string_view text, std::vector<TextCharacter>& out)
    {
        m_look.size = m_base.size;
        m_look.color = ToColor32(m_base.color);
        m_look.style = m_base.style;
        std::size_t position = 0;
        while (position < text.size())
        {
            if (m_kind != MarkupKind::None && text[position] == '<')
                if (std::size_t end = text.find('>', position); end != std::string_view::npos)
                {
                    TextCharacter first = m_look;
                    first.kind = TextCharacter::Hidden;
                    if (Apply(text.substr(position + 1, end - position - 1), first))
                    {
                        Hide(text.substr(position, end + 1 - position), first, out);
                        position = end + 1;
                        continue;
                    }
                }
            std::size_t start = position;
            TextCharacter character = m_look;
            character.code = Utf8::Next(text, position);
            out.push_back(character);
            if (m_look.link >= 0 && m_links)
                (*m_links)[m_look.link].text += text.substr(start, position - start);
        }
    }

private:
    /// The tag's characters take part in the text without showing; the first may stand for a box.
    static void Hide(std::string_view tag, TextCharacter first, std::vector<TextCharacter>& out)
    {
        std::size_t position = 0;
        while (position < tag.size())
        {
            first.code = Utf8::Next(tag, position);
            out.push_back(first);
            first.kind = TextCharacter::Hidden;
        }
    }

    bool Apply(std::string_view tag, TextCharacter& first)
    {
        bool ends = tag.starts_with('/');
        std::string_view name = tag.substr(ends, tag.find_first_of("= ", ends) - ends);
        std::size_t equals = tag.find('=');
        std::string_view value =
            equals == name.size() ? Unquoted(tag.substr(equals + 1)) : std::string_view();
        bool mesh = m_kind == MarkupKind::Mesh;
        if (name == "b")
            return Turn(m_bold, ends);
        if (name == "i")
            return Turn(m_italic, ends);
        if (mesh && name == "u")
            return m_look.underlined = !ends, true;
        if (mesh && name == "s")
            return m_look.struckThrough = !ends, true;
        if (name == "color")
            return ends ? Pop(m_colors) : PushColor(value);
        if (mesh && name.starts_with('#'))
            return PushColor(name);
        if (name == "size")
        {
            float size = 0;
            if (!ends && !ReadSize(value, m_sizes.back(), size))
                return false;
            return ends ? Pop(m_sizes) : Push(m_sizes, size);
        }
        if (!mesh && name == "quad" && !ends)
            return ReadQuad(tag, first);
        if (mesh && name == "link")
            return Link(value, ends);
        if (mesh && name == "sprite" && !ends)
            return ReadSprite(tag, value, first);
        return false;
    }

    bool Turn(int& depth, bool ends)
    {
        depth = std::max(depth + (ends ? -1 : 1), 0);
        auto base = static_cast<int>(m_base.style);
        int style = (base | (m_bold ? 1 : 0) | (m_italic ? 2 : 0));
        m_look.style = static_cast<FontStyle>(style);
        return true;
    }

    bool PushColor(std::string_view value)
    {
        Color color;
        if (!ParseHtmlColor(value, color))
            return false;
        color.a *= m_base.color.a; // so that the whole text can fade
        return Push(m_colors, color);
    }

    template <class T>
    bool Push(std::vector<T>& values, T value)
    {
        values.push_back(value);
        return Refresh();
    }
    template <class T>
    bool Pop(std::vector<T>& values)
    {
        if (values.size() > 1)
            values.pop_back();
        return Refresh();
    }
    bool Refresh()
    {
        m_look.color = ToColor32(m_colors.back());
        m_look.size = m_sizes.back();
        return true;
    }

    bool ReadQuad(std::string_view tag, TextCharacter& first)
    {
        float height = m_look.size, width = 1;
        ReadSize(Attribute(tag, "size"), height, height);
        ReadSize(Attribute(tag, "width"), width, width);
        first.kind = TextCharacter::Box;
        first.box = {height * width, height};
        return true;
    }

    bool Link(std::string_view id, bool ends)
    {
        m_look.link = -1;
        if (!ends && m_links)
        {
            m_links->push_back({std::string(id), {}});
            m_look.link = static_cast<std::int16_t>(m_links->size() - 1);
        }
        return true;
    }

    bool ReadSprite(std::string_view tag, std::string_view value, TextCharacter& first)
    {
        std::string_view index = value.empty() ? Attribute(tag, "index") : value;
        std::string_view spriteName = Attribute(tag, "name");
        int sprite = -1;
        auto [end, error] = std::from_chars(index.data(), index.data() + index.size(), sprite);
        if (index.empty() || error != std::errc() || end != index.data() + index.size())
            sprite = m_sprites ? (*m_sprites)(spriteName.empty() ? index : spriteName) : -1;
        if (sprite < 0 || sprite > INT16_MAX)
            return false;
        first.kind = TextCharacter::Box;
        first.sprite = static_cast<std::int16_t>(sprite);
        first.tinted = Attribute(tag, "tint") == "1";
        return true;
    }

    MarkupKind m_kind;
    std::vector<TextLink>* m_links;
    const SpriteFinder* m_sprites;
    TextStyle m_base;
    std::vector<Color> m_colors;
    std::vector<float> m_sizes;
    int m_bold = 0, m_italic = 0;
    TextCharacter m_look; ///< what the next character gets
};
} // namespace

void ReadMarkup(std::string_view text, const TextStyle& base, MarkupKind kind,
                std::vector<TextCharacter>& characters, std::vector<TextLink>* links,
                const SpriteFinder* sprites)
{
    characters.clear();
    if (links)
        links->clear();
    Reader(base, kind, links, sprites).Read(text, characters);
}
