// Texts that appear character by character.

#include "engine/io/Utf8.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextMeshText.h"

REGISTER_ENUM(Scramble)
{
    c.Value("None", Scramble::None);
    c.Value("All", Scramble::All);
    c.Value("Uppercase", Scramble::Uppercase);
    c.Value("Lowercase", Scramble::Lowercase);
    c.Value("Numerals", Scramble::Numerals);
    c.Value("Custom", Scramble::Custom);
}

EXTEND(Tweens)
{
    // The defaults belong to the last three parameters, so a script may stop after the duration.
    c.Operation<Overload<Text&, std::string, float, bool, Scramble, std::string>(&Tweens::Text)>(
        "Text", {true, std::int64_t(0), std::string()});
    c.Operation<Overload<TextMeshText&, std::string, float, bool, Scramble, std::string>(&Tweens::Text)>(
        "Text", {true, std::int64_t(0), std::string()});
}

namespace
{
// Cuts the text into whole UTF-8 characters, so that a random pick never yields part of a
// multi-byte one. The loop relies on Utf8::Next moving `at` forward.
std::vector<std::string> CharactersOf(std::string_view text)
{
    std::vector<std::string> characters;
    for (std::size_t at = 0; at < text.size();)
    {
        std::size_t start = at;
        Utf8::Next(text, at);
        characters.emplace_back(text.substr(start, at - start));
    }
    return characters;
}

std::string_view SetOf(Scramble scramble)
{
    // The order matters, since the cases below cut by position: digits at 0 to 9, capitals at 10
    // to 35, small letters from 36 on.
    constexpr std::string_view c_all = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    switch (scramble)
    {
    case Scramble::Uppercase:
        return c_all.substr(10, 26);
    case Scramble::Lowercase:
        return c_all.substr(36);
    case Scramble::Numerals:
        return c_all.substr(0, 10);
    // Serves All. None and Custom do not get here, as the constructor handles them itself.
    default:
        return c_all;
    }
}

// Replaces one text by another from the left. Both are split into visible characters with their
// tags, so progress counts only what shows and a tag is never cut in half. The part not yet
// reached shows the old text or, with a scramble set, random characters.
class TextTween final : public Tween
{
public:
    TextTween(Component& target, std::function<std::string()> get,
              std::function<void(const std::string&)> set, std::string end, bool richText, Scramble scramble,
              const std::string& scrambleCharacters)
        : m_get(std::move(get))
        , m_set(std::move(set))
        , m_richText(richText)
        , m_end(Split(end))
    {
        // Lets the base class end the tween once the target is gone.
        m_owner = &target;
        // Custom without characters leaves the set empty, and Write then behaves as it does for
        // None.
        if (scramble != Scramble::None)
            m_scramble = CharactersOf(scramble == Scramble::Custom ? scrambleCharacters : SetOf(scramble));
    }

protected:
    void Begin(bool) override { m_start = Split(m_get()); }

    void Write(double way) override
    {
        // Both texts have gone by once the longer one has.
        std::size_t count = std::max(m_start.count, m_end.count);
        // Clamped because curves may overshoot. The small addition makes a product just below a
        // whole number, such as 2.9999999, count as 3 characters.
        auto done = static_cast<std::size_t>(std::clamp(way, 0.0, 1.0) * static_cast<double>(count) + 1e-6);
        std::string text;
        Append(text, m_end, 0, done);
        // From "abcd" to "XY" the count is 4: halfway gives "XYcd", three quarters gives "XYd" and
        // the end "XY". A scramble instead fills up to the length of the new text, with new picks
        // at each write.
        if (m_scramble.empty())
            Append(text, m_start, done, m_start.count);
        else
            for (std::size_t i = done; i < m_end.count; ++i)
                text += m_scramble[Random::Range(0, static_cast<int>(m_scramble.size()))];
        m_set(text);
    }

    void End() override
    {
        Tween::End();
        m_set = nullptr;
    }

private:
    /// Characters that show, with the tags that stand before each.
    struct Parts
    {
        struct Part
        {
            std::string tags;
            std::string character;
        };
        std::vector<Part> parts; ///< the last one has tags alone
        std::size_t count = 0;   ///< of characters
    };

    // With rich text, "<b>Hi</b>" becomes the parts "<b>" with H, no tags with i, and "</b>"
    // without a character, so the count is 2.
    Parts Split(std::string_view text) const
    {
        Parts result;
        result.parts.emplace_back();
        for (std::size_t at = 0; at < text.size();)
        {
            std::size_t start = at, end = text.find('>', at);
            // A '<' without a later '>' is an ordinary character, and without rich text every '<'
            // is.
            if (m_richText && text[at] == '<' && end != std::string_view::npos)
            {
                result.parts.back().tags += text.substr(at, end + 1 - at);
                at = end + 1;
                continue;
            }
            Utf8::Next(text, at);
            result.parts.back().character = text.substr(start, at - start);
            // A new part is opened after each character to collect the tags that follow it, which
            // is why the last part has no character.
            result.parts.emplace_back();
            ++result.count;
        }
        return result;
    }

    /// The characters of a range, with all tags of the text, so that what is open also closes.
    static void Append(std::string& text, const Parts& from, std::size_t first, std::size_t end)
    {
        // Once the old text is used up, its tags go too. A range from 0 still passes, so the tags
        // of the new text are there from the first write.
        if (first >= from.count && first > 0)
            return;
        for (std::size_t i = 0; i < from.parts.size(); ++i)
        {
            text += from.parts[i].tags;
            if (i >= first && i < end)
                text += from.parts[i].character;
        }
    }

    std::function<std::string()> m_get;
    std::function<void(const std::string&)> m_set;
    // Must stay declared before m_end: members are initialised in this order, and Split reads this
    // flag while it builds m_end.
    bool m_richText;
    std::vector<std::string> m_scramble;
    Parts m_start;
    Parts m_end;
};

// One template serves both text classes, since it needs only text() and setText() of them.
template <class T>
Ref<Tween> MakeTween(T& target, std::string end, bool richText, Scramble scramble,
                     const std::string& scrambleCharacters)
{
    Ref<T> text(&target);
    return New<TextTween>(
        target, [=] { return text->text(); }, [=](const std::string& value) { text->setText(value); },
        std::move(end), richText, scramble, scrambleCharacters);
}
} // namespace

Ref<Tween> Tweens::Text(::Text& target, std::string end, float duration, bool richText, Scramble scramble,
                        std::string scrambleCharacters)
{
    return Start(MakeTween(target, std::move(end), richText, scramble, scrambleCharacters), duration, &target,
                 TweenedProperty::Text);
}

Ref<Tween> Tweens::Text(TextMeshText& target, std::string end, float duration, bool richText,
                        Scramble scramble, std::string scrambleCharacters)
{
    return Start(MakeTween(target, std::move(end), richText, scramble, scrambleCharacters), duration, &target,
                 TweenedProperty::Text);
}
