#pragma once

#include "engine/objects/Object.h"

/// The forbidden words that travel with the scripts.
class SensitiveLibrary : public Asset
{
    REGISTERED(SensitiveLibrary)

public:
    std::vector<std::string> list;

    static Ref<SensitiveLibrary> sl; ///< set by the script loader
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
    static bool c_sensitive; ///< what `HasSensitiveWord` answered last

    void CreateTree(const std::vector<std::string>& words);
    /// Characters that are passed over within a word.
    void InsertKeys(const std::string& characters);

    /// With the word found, or the start of one that the text ends with.
    bool GetShieldWord(const std::string& text, std::string& outStr);
    /// The text with "*" for each word.
    std::string FilterShieldWord(const std::string& text);

    static bool HasSensitiveWord(const std::string& content, std::string& matchStr);
    static std::string GetFilterWord(const std::string& content);

    /// As at program start.
    static void Reset();

private:
    static Ref<ShieldWordTrie> m_instance;

    /// Words by their last character first: read backwards, a text shows at each place the words that start
    /// there. Node 0 is the root.
    struct Node
    {
        std::uint32_t shorter = 0; ///< the longest other node that this one's path ends with
        std::uint16_t depth = 0;
        std::uint16_t shortest = 0; ///< length of the shortest word that starts here; 0 for none
    };

    void Link();
    std::uint32_t Child(std::uint32_t node, char16_t unit) const;
    bool IsSkipped(char16_t unit) const { return m_keys.find(unit) != std::u16string::npos; }
    /// For each unit, the length of the shortest word that starts there.
    std::vector<std::uint16_t> WordStarts(std::u16string_view units) const;
    std::u16string Unfinished(std::u16string_view units) const;
    bool Mask(std::u16string& text) const;

    std::vector<Node> m_nodes{1};
    std::unordered_map<std::uint64_t, std::uint32_t> m_children; ///< by node and unit
    std::vector<bool> m_lastUnits = std::vector<bool>(0x10000);  ///< those that some word ends with
    std::vector<std::u16string> m_words;                         ///< sorted once linked
    std::u16string m_keys;
    std::size_t m_longest = 0;
    bool m_linked = true;
};
