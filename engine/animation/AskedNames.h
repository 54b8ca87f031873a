#pragma once

#include <string_view>

/// Names of states, parameters and clips that controllers and clip players are asked for. Many a figure lacks a pose that
/// others have, so only a name that none has is taken for a misspelt one.
namespace AskedNames
{
enum class Kind
{
    State,
    Parameter,
    Clip
};

/// One of them has it.
void Add(Kind kind, int hash);

/// Hash of a name that the program itself asks for, whether a controller has it or not.
int Own(std::string_view name);

/// Hash of a name that a script will ask for by its hash.
int OfScript(std::string_view name);

/// One does not have it. Warns the running script once, with its line; does nothing while none runs.
void ReportMissing(Kind kind, int hash, std::string_view name);
} // namespace AskedNames
