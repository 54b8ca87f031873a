#pragma once

#include "engine/objects/Object.h"
#include "engine/objects/State.h"

/// The forbidden words that travel with the scripts.
class SensitiveLibrary : public Asset
{
    REGISTERED(SensitiveLibrary)

public:
    std::vector<std::string> list;

    static inline State<Ref<SensitiveLibrary>> sl; ///< set by the script loader
    static SensitiveLibrary* GetSensitivelibrary() { return sl; }
};

/// Finds and masks forbidden words in what players write. Some punctuation between the characters of a word
/// does not hide it. The word that starts first counts, of several from one place the shortest. A pass costs
/// linear time, whatever the text.
class ShieldWordTrie : public Counted
{
    REGISTERED(ShieldWordTrie)

public:
    /// Made from the loaded library at its first use, and never anew.
    static ShieldWordTrie* instance();
    static inline State<bool> c_sensitive = false; ///< what `HasSensitiveWord` answered last

    void CreateTree(const std::vector<std::string>& words);
    /// Characters that are passed over within a word.
    void InsertKeys(const std::string& characters);

    /// With the word found, or the start of one that the text ends with.
    bool GetShieldWord(const std::string& text, std::string& outStr);
    /// The text with "*" for each word.
    std::string FilterShieldWord(const std::string& text);

    static bool HasSensitiveWord(const std::string& content, std::string& matchStr);
    static std::string GetFilterWord(const std::string& content);

private:
    static inline State<Ref<ShieldWordTrie>> m_instance;

    /// Words by their last character first: read backwards, a text shows at each place the words that start there.
    /// Node 0 is the root. A node's children follow each other, ordered by the character that leads to them.
    struct Node
    {
        std::uint32_t firstChild = 0;
        std::uint32_t childCount = 0;
        std::uint32_t shorter = 0;  ///< the longest other node that this one's path ends with
        std::uint32_t shortest = 0; ///< length of the shortest word that starts here; 0 for none
    };

    void Build();
    std::uint32_t Child(std::uint32_t node, char16_t unit) const;
    std::uint32_t Step(std::uint32_t node, char16_t unit) const;
    /// For each unit, the length of the shortest word that starts there. Empty when none does.
    std::vector<std::uint32_t> WordStarts(std::u16string_view text) const;
    std::u16string Unfinished(std::u16string_view text) const;
    bool Mask(std::u16string& text) const;

    std::vector<std::u16string> m_words;
    std::vector<bool> m_isSkipped = std::vector<bool>(0x10000);
    bool m_isBuilt = false;

    std::vector<Node> m_nodes;
    std::vector<char16_t> m_units;             ///< leading to each node
    std::vector<std::uint32_t> m_rootChildren; ///< by unit; most characters of most texts end here
    std::size_t m_longest = 0;
};
