#include "client/core/ShieldWordTrie.h"

#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

#include <deque>

REGISTER(SensitiveLibrary, Asset)
{
    c.Field<&SensitiveLibrary::list>("list");
    c.Static<&SensitiveLibrary::sl>("sl");
    c.Operation<&SensitiveLibrary::GetSensitivelibrary>("GetSensitivelibrary");
}

REGISTER(ShieldWordTrie, Counted)
{
    c.Constructor<>();
    c.Property<&ShieldWordTrie::instance>("instance");
    c.Static<&ShieldWordTrie::c_sensitive>("c_sensitive");
    c.Operation<&ShieldWordTrie::CreateTree>("CreateTree");
    c.Operation<&ShieldWordTrie::InsertKeys>("InsertKeys");
    c.Operation<&ShieldWordTrie::GetShieldWord>("GetShieldWord");
    c.Operation<&ShieldWordTrie::FilterShieldWord>("FilterShieldWord");
    c.Operation<&ShieldWordTrie::HasSensitiveWord>("HasSensitiveWord");
    c.Operation<&ShieldWordTrie::GetFilterWord>("GetFilterWord");
}

Ref<SensitiveLibrary> SensitiveLibrary::sl;
Ref<ShieldWordTrie> ShieldWordTrie::m_instance;
bool ShieldWordTrie::c_sensitive = false;

void ShieldWordTrie::Reset()
{
    m_instance = nullptr;
    c_sensitive = false;
}

ShieldWordTrie* ShieldWordTrie::instance()
{
    if (!m_instance)
    {
        m_instance = New<ShieldWordTrie>();
        if (SensitiveLibrary::sl)
            m_instance->CreateTree(SensitiveLibrary::sl->list);
        m_instance->InsertKeys(" &*.\\/");
    }
    return m_instance;
}

std::uint32_t ShieldWordTrie::Child(std::uint32_t node, char16_t unit) const
{
    if (node == 0 && !m_lastUnits[unit]) // most characters of most texts
        return 0;
    auto at = m_children.find(std::uint64_t(node) << 16 | unit);
    return at == m_children.end() ? 0 : at->second;
}

void ShieldWordTrie::CreateTree(const std::vector<std::string>& words)
{
    for (const std::string& word : words)
    {
        std::u16string units = Utf8::ToUtf16(word);
        if (units.empty() || units.size() > 0xFFFF)
            continue;
        std::uint32_t node = 0;
        for (std::size_t i = units.size(); i-- > 0;)
        {
            auto [child, isNew] =
                m_children.try_emplace(std::uint64_t(node) << 16 | units[i], std::uint32_t(m_nodes.size()));
            if (isNew)
                m_nodes.push_back({0, std::uint16_t(m_nodes[node].depth + 1), 0});
            node = child->second;
        }
        m_nodes[node].shortest = m_nodes[node].depth;
        m_lastUnits[units.back()] = true;
        m_longest = std::max(m_longest, units.size());
        m_words.push_back(std::move(units));
    }
    m_linked = false;
}

void ShieldWordTrie::InsertKeys(const std::string& characters)
{
    m_keys += Utf8::ToUtf16(characters);
}

void ShieldWordTrie::Link()
{
    m_linked = true;
    std::sort(m_words.begin(), m_words.end());

    // A node's shorter one lies higher up, so they are linked level by level.
    struct Edge
    {
        std::uint32_t from, to;
        char16_t unit;
    };
    std::vector<std::vector<Edge>> levels(m_longest);
    for (auto [key, child] : m_children)
        levels[m_nodes[child].depth - 1].push_back({std::uint32_t(key >> 16), child, char16_t(key & 0xFFFF)});
    for (const std::vector<Edge>& level : levels)
        for (const Edge& edge : level)
        {
            std::uint32_t shorter = 0;
            if (edge.from != 0)
            {
                std::uint32_t at = m_nodes[edge.from].shorter;
                while ((shorter = Child(at, edge.unit)) == 0 && at != 0)
                    at = m_nodes[at].shorter;
            }
            Node& node = m_nodes[edge.to];
            node.shorter = shorter;
            if (m_nodes[shorter].shortest)
                node.shortest = m_nodes[shorter].shortest;
        }
}

std::vector<std::uint16_t> ShieldWordTrie::WordStarts(std::u16string_view units) const
{
    std::vector<std::uint16_t> lengths(units.size());
    std::uint32_t node = 0;
    for (std::size_t i = units.size(); i-- > 0;)
    {
        std::uint32_t next;
        while ((next = Child(node, units[i])) == 0 && node != 0)
            node = m_nodes[node].shorter;
        node = next;
        lengths[i] = m_nodes[node].shortest;
    }
    return lengths;
}

std::u16string ShieldWordTrie::Unfinished(std::u16string_view units) const
{
    for (std::size_t start = units.size() - std::min(units.size(), m_longest); start < units.size(); ++start)
    {
        std::u16string_view rest = units.substr(start);
        auto word = std::lower_bound(m_words.begin(), m_words.end(), rest);
        if (word != m_words.end() && std::u16string_view(*word).starts_with(rest))
            return std::u16string(rest);
    }
    return {};
}

bool ShieldWordTrie::GetShieldWord(const std::string& text, std::string& outStr)
{
    if (!m_linked)
        Link();
    std::u16string units = Utf8::ToUtf16(text);
    std::erase_if(units, [this](char16_t unit) { return IsSkipped(unit); });
    std::vector<std::uint16_t> lengths = WordStarts(units);
    for (std::size_t i = 0; i < units.size(); ++i)
        if (lengths[i])
        {
            outStr = Utf8::FromUtf16(std::u16string_view(units).substr(i, lengths[i]));
            return true;
        }
    outStr = Utf8::FromUtf16(Unfinished(units));
    return false;
}

/// One pass; false when it changes nothing.
bool ShieldWordTrie::Mask(std::u16string& text) const
{
    std::u16string units;
    std::vector<std::size_t> places; ///< of the units in the text
    for (std::size_t i = 0; i < text.size(); ++i)
        if (!IsSkipped(text[i]))
        {
            units += text[i];
            places.push_back(i);
        }
    std::vector<std::uint16_t> lengths = WordStarts(units);

    std::u16string out;
    std::size_t copied = 0;
    for (std::size_t i = 0; i < units.size(); ++i)
    {
        if (!lengths[i])
            continue;
        out.append(text, copied, places[i] - copied);
        if (!out.ends_with(u'*'))
            out += u'*';
        i += lengths[i] - 1;
        copied = places[i] + 1;
    }
    out.append(text, copied);
    if (out == text) // also where "*" is a word itself
        return false;
    text = std::move(out);
    return true;
}

std::string ShieldWordTrie::FilterShieldWord(const std::string& text)
{
    if (!m_linked)
        Link();
    std::u16string units = Utf8::ToUtf16(text);
    bool masked = false;
    while (Mask(units)) // what is left on both sides of a mask may form a word
        masked = true;
    return masked ? Utf8::FromUtf16(units) : text;
}

bool ShieldWordTrie::HasSensitiveWord(const std::string& content, std::string& matchStr)
{
    return c_sensitive = instance()->GetShieldWord(content, matchStr);
}

std::string ShieldWordTrie::GetFilterWord(const std::string& content)
{
    return instance()->FilterShieldWord(content);
}
