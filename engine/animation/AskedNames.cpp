/*
 * Remembers which states, parameters and clips exist, and warns about a requested name that is not
 * among them. Names are compared by hash, separately for each kind, while a hash from Own is
 * exempt for every kind.
 */
#include "engine/animation/AskedNames.h"

#include "engine/animation/StateMachine.h"
#include "engine/objects/ScriptLine.h"
#include "engine/objects/State.h"

#include <string>
#include <unordered_map>
#include <unordered_set>

namespace
{
/// By the kind of name. What has been reported is known from then on.
State<std::unordered_set<int>> s_known[3];
State<std::unordered_map<int, std::string>> s_ofScripts;

std::unordered_set<int>& Owns()
{
    // Built on the first call, so static initialisers of other files can use it in whatever order
    // they run.
    static std::unordered_set<int> s_owns; // filled before main
    return s_owns;
}
} // namespace

void AskedNames::Add(Kind kind, int hash)
{
    s_known[static_cast<int>(kind)].insert(hash);
}

int AskedNames::Own(std::string_view name)
{
    return *Owns().insert(NameHash::Of(name)).first;
}

int AskedNames::OfScript(std::string_view name)
{
    const int hash = NameHash::Of(name);
    // A hash cannot be turned back into its name, so the text is kept for the warning.
    s_ofScripts[hash] = name;
    return hash;
}

void AskedNames::ReportMissing(Kind kind, int hash, std::string_view name)
{
    if (s_known[static_cast<int>(kind)].contains(hash) || Owns().contains(hash))
        return;
    const auto given = s_ofScripts.find(hash);
    const std::string text = !name.empty()                ? "\"" + std::string(name) + "\""
                             : given != s_ofScripts.end() ? "\"" + given->second + "\""
                                                          : "with the hash " + std::to_string(hash);
    constexpr const char* c_missing[] = {"animation controller has a state ",
                                         "animation controller has a parameter ", "clip player has a clip "};
    // Only when Warn returns true does the name count as known; otherwise a later request can
    // still be reported.
    if (ScriptLine::Warn("No " + std::string(c_missing[static_cast<int>(kind)]) + text))
        Add(kind, hash);
}
