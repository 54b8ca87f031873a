/*
 * Finds and masks listed words by walking a text from its end through a trie of the reversed
 * words. CreateTree and InsertKeys only collect words and ignored characters; the first search
 * after new words builds the nodes. Searching and masking both rest on WordStarts, which gives the
 * length of the word that starts at each position. The static methods work on one shared object.
 */
#include "client/core/ShieldWordTrie.h"

#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

#include <numeric>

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
    // Joins the list into one string, so an entry may hold several characters.
    c.Operation<[](ShieldWordTrie& words, const std::vector<std::string>& characters) {
        words.InsertKeys(std::accumulate(characters.begin(), characters.end(), std::string()));
    }>("InsertKeys");
    c.Operation<&ShieldWordTrie::GetShieldWord>("GetShieldWord");
    c.Operation<&ShieldWordTrie::FilterShieldWord>("FilterShieldWord");
    c.Operation<&ShieldWordTrie::HasSensitiveWord>("HasSensitiveWord");
    c.Operation<&ShieldWordTrie::GetFilterWord>("GetFilterWord");
}

ShieldWordTrie* ShieldWordTrie::instance()
{
    if (!m_instance)
    {
        m_instance = New<ShieldWordTrie>();
        // Without a loaded list the object still comes into being, with ignored characters but no
        // words.
        if (SensitiveLibrary::sl)
            m_instance->CreateTree(SensitiveLibrary::sl->list);
        m_instance->InsertKeys(" &*.\\/");
    }
    return m_instance;
}

void ShieldWordTrie::CreateTree(const std::vector<std::string>& words)
{
    for (const std::string& word : words)
        if (!word.empty())
            m_words.push_back(Utf8::ToUtf16(word));
    // New words join the earlier ones, and the next search rebuilds the nodes from all of them.
    m_isBuilt = false;
}

void ShieldWordTrie::InsertKeys(const std::string& characters)
{
    // The table has an entry for each possible UTF-16 unit, so any unit of a text can index it
    // unchecked.
    for (char16_t unit : Utf8::ToUtf16(characters))
        m_isSkipped[unit] = true;
}

void ShieldWordTrie::Build()
{
    // InsertKeys need not clear this flag, because ignored characters are looked up in the text
    // and not in the nodes.
    if (std::exchange(m_isBuilt, true))
        return;
    std::vector<std::u16string> words; // backwards
    m_longest = 0;
    for (const std::u16string& word : m_words)
    {
        words.emplace_back(word.rbegin(), word.rend());
        m_longest = std::max(m_longest, word.size());
    }
    // Unfinished needs the forward words sorted for its binary search. Sorting the reversed ones
    // puts words with a common path side by side, so a node's share is a single range.
    std::sort(m_words.begin(), m_words.end());
    std::sort(words.begin(), words.end());

    m_nodes.assign(1, {});
    m_units.assign(1, 0);
    m_rootChildren.assign(0x10000, 0);
    struct Share
    {
        std::size_t begin, end; ///< words whose path leads through the node
        std::size_t depth;
    };
    std::vector<Share> shares{{0, words.size(), 0}};
    // Level by level, so that shorter nodes are complete when longer ones look for them.
    for (std::uint32_t node = 0; node < m_nodes.size(); ++node)
    {
        auto [begin, end, depth] = shares[node];
        // Words that end at this node sort before longer ones. Passing them, duplicates included,
        // makes the index `depth` valid for the rest.
        while (begin < end && words[begin].size() == depth)
            ++begin;
        m_nodes[node].firstChild = static_cast<std::uint32_t>(m_nodes.size());
        while (begin < end)
        {
            char16_t unit = words[begin][depth];
            std::size_t next = begin;
            while (next < end && words[next][depth] == unit)
                ++next;
            auto child = static_cast<std::uint32_t>(m_nodes.size());
            // The parent's longest suffix, extended by this unit, gives the child's. A child of
            // the root has only the root to fall back on.
            std::uint32_t shorter = node == 0 ? 0 : Step(m_nodes[node].shorter, unit);
            std::uint32_t shortest = m_nodes[shorter].shortest;
            // A word found through the shorter path wins, being shorter. With "bad" and "ba", the
            // node for "dab" falls back to "ab" and keeps 2, not 3.
            if (shortest == 0 && words[begin].size() == depth + 1)
                shortest = static_cast<std::uint32_t>(depth + 1);
            m_nodes.push_back({0, 0, shorter, shortest});
            m_units.push_back(unit);
            shares.push_back({begin, next, depth + 1});
            if (node == 0)
                m_rootChildren[unit] = child;
            ++m_nodes[node].childCount;
            begin = next;
        }
    }
}

std::uint32_t ShieldWordTrie::Child(std::uint32_t node, char16_t unit) const
{
    // 0 can stand for "no child", since the root is nobody's child.
    if (node == 0)
        return m_rootChildren[unit];
    auto first = m_units.begin() + m_nodes[node].firstChild, last = first + m_nodes[node].childCount;
    auto at = std::lower_bound(first, last, unit);
    return at != last && *at == unit ? static_cast<std::uint32_t>(at - m_units.begin()) : 0;
}

/// The node for the longest path that ends with this unit.
std::uint32_t ShieldWordTrie::Step(std::uint32_t node, char16_t unit) const
{
    std::uint32_t next;
    // Drops to ever shorter suffixes until one can be extended. Each unit lengthens the path by at
    // most one, so all drops together stay within the text's length.
    while ((next = Child(node, unit)) == 0 && node != 0)
        node = m_nodes[node].shorter;
    return next;
}

std::vector<std::uint32_t> ShieldWordTrie::WordStarts(std::u16string_view text) const
{
    std::vector<std::uint32_t> lengths;
    std::uint32_t node = 0;
    for (std::size_t i = text.size(); i-- > 0;)
    {
        // An ignored unit leaves the node as it is, so a word continues across it. It is not
        // counted either: "b.ad" gives 3 for "bad".
        if (m_isSkipped[text[i]])
            continue;
        node = Step(node, text[i]);
        if (std::uint32_t length = m_nodes[node].shortest)
        {
            // Sized at the first match only; an empty result tells the callers that there is no
            // word.
            lengths.resize(text.size());
            lengths[i] = length;
        }
    }
    return lengths;
}

/// The longest end of the text that a word begins with.
std::u16string ShieldWordTrie::Unfinished(std::u16string_view text) const
{
    // Gathers units backwards, and no more than the longest word has, since a longer end cannot
    // begin any word.
    std::u16string end;
    for (std::size_t i = text.size(); i-- > 0 && end.size() < m_longest;)
        if (!m_isSkipped[text[i]])
            end += text[i];
    std::reverse(end.begin(), end.end());
    for (std::size_t start = 0; start < end.size(); ++start)
    {
        std::u16string_view rest = std::u16string_view(end).substr(start);
        // Needs the order made by Build. If any word begins with `rest`, the first word not below
        // it does.
        auto word = std::lower_bound(m_words.begin(), m_words.end(), rest);
        if (word != m_words.end() && word->starts_with(rest))
            return std::u16string(rest);
    }
    return {};
}

bool ShieldWordTrie::GetShieldWord(const std::string& text, std::string& outStr)
{
    Build();
    std::u16string units = Utf8::ToUtf16(text);
    std::vector<std::uint32_t> lengths = WordStarts(units);
    auto start =
        std::find_if(lengths.begin(), lengths.end(), [](std::uint32_t length) { return length > 0; });
    std::u16string found;
    if (start == lengths.end())
        found = Unfinished(units);
    else
        for (std::size_t i = start - lengths.begin(); found.size() < *start; ++i)
            if (!m_isSkipped[units[i]])
                found += units[i];
    outStr = Utf8::FromUtf16(found);
    return start != lengths.end();
}

/// One pass; false when it changes nothing.
bool ShieldWordTrie::Mask(std::u16string& text) const
{
    std::vector<std::uint32_t> lengths = WordStarts(text);
    if (lengths.empty())
        return false;
    std::u16string out;
    for (std::size_t i = 0; i < text.size();)
    {
        std::uint32_t length = lengths[i];
        if (length == 0)
        {
            out += text[i++];
            continue;
        }
        if (!out.ends_with(u'*'))
            out += u'*';
        // Ignored units subtract 0, so those inside the word are masked along with it.
        while (length > 0)
            length -= !m_isSkipped[text[i++]];
    }
    if (out == text) // where "*" is a word itself
        return false;
    text = std::move(out);
    return true;
}

std::string ShieldWordTrie::FilterShieldWord(const std::string& text)
{
    Build();
    std::u16string units = Utf8::ToUtf16(text);
    bool masked = false;
    // With the word "bad" and "*" ignored, "bbadad" becomes "b*ad" and then "*".
    while (Mask(units)) // what is left on both sides of a mask may form a word
        masked = true;
    return masked ? Utf8::FromUtf16(units) : text;
}

bool ShieldWordTrie::HasSensitiveWord(const std::string& content, std::string& matchStr)
{
    // `matchStr` may be filled although the result is false: it then holds the beginning of a
    // word.
    return c_sensitive = instance()->GetShieldWord(content, matchStr);
}

std::string ShieldWordTrie::GetFilterWord(const std::string& content)
{
    return instance()->FilterShieldWord(content);
}
