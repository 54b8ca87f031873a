#pragma once

#include "engine/objects/Object.h"
#include "engine/objects/State.h"

/// List of forbidden words, from the script bundle.
class SensitiveLibrary : public Asset
{
    REGISTERED(SensitiveLibrary)

public:
    std::vector<std::string> list;

    static inline State<Ref<SensitiveLibrary>> sl; ///< set by the script loader
    static SensitiveLibrary* GetSensitivelibrary() { return sl; }
};

/// Finds and masks forbidden words in players' texts. Certain characters within a word are ignored.
/// The word that starts first counts; of several at one position, the shortest. Takes linear
/// time for any text.
class ShieldWordTrie : public Counted
{
    REGISTERED(ShieldWordTrie)

public:
    /// Created from the loaded list at its first use, and never again.
    static ShieldWordTrie* instance();
    static inline State<bool> c_sensitive = false; ///< last result of `HasSensitiveWord`

    void CreateTree(const std::vector<std::string>& words);
    /// Adds characters that are ignored within words.
    void InsertKeys(const std::string& characters);

    /// Returns the word found, or the beginning of one at the end of the text.
    bool GetShieldWord(const std::string& text, std::string& outStr);
    /// Replaces each word by "*".
    std::string FilterShieldWord(const std::string& text);

    static bool HasSensitiveWord(const std::string& content, std::string& matchStr);
    static std::string GetFilterWord(const std::string& content);

private:
    static inline State<Ref<ShieldWordTrie>> m_instance;

    /// Trie of the reversed words: read backwards, a text gives the words that start at each position.
    /// Node 0 is the root. Children of a node are consecutive, sorted by their character.
    struct Node
    {
        std::uint32_t firstChild = 0;
        std::uint32_t childCount = 0;
        std::uint32_t shorter = 0;  ///< longest other node that is a suffix of this one's path
        std::uint32_t shortest = 0; ///< length of the shortest word that starts here; 0 for none
    };

    void Build();
    std::uint32_t Child(std::uint32_t node, char16_t unit) const;
    std::uint32_t Step(std::uint32_t node, char16_t unit) const;
    /// For each unit, the length of the shortest word that starts there. Empty without any words.
    std::vector<std::uint32_t> WordStarts(std::u16string_view text) const;
    std::u16string Unfinished(std::u16string_view text) const;
    bool Mask(std::u16string& text) const;

    std::vector<std::u16string> m_words;
    std::vector<bool> m_isSkipped = std::vector<bool>(0x10000);
    bool m_isBuilt = false;

    std::vector<Node> m_nodes;
    std::vector<char16_t> m_units;             ///< character of each node
    std::vector<std::uint32_t> m_rootChildren; ///< by unit; most characters of most texts end here
    std::size_t m_longest = 0;
};
