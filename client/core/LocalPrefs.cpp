/*
 * Puts a check for room in front of the engine's Preferences. Each setter calls CheckRoom before
 * it writes, so a refused value throws and leaves the stored one unchanged. Save reports a failure
 * to the log only.
 */
#include "client/core/LocalPrefs.h"

#include "engine/lua/Protected.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(LocalPrefs)
{
    c.Operation<&LocalPrefs::SetInt>("SetInt");
    c.Operation<&LocalPrefs::GetInt>("GetInt", {std::int64_t(0)});
    c.Operation<&LocalPrefs::SetString>("SetString");
    c.Operation<&LocalPrefs::GetString>("GetString", {""});
    c.Operation<&LocalPrefs::SetFloat>("SetFloat");
    c.Operation<&LocalPrefs::GetFloat>("GetFloat", {0.0});
    c.Operation<&LocalPrefs::DeleteAll>("DeleteAll");
    c.Operation<&LocalPrefs::DeleteKey>("DeleteKey");
    c.Operation<&LocalPrefs::HasKey>("HasKey");
    c.Operation<&LocalPrefs::Save>("Save");
}

/// What the program keeps by itself is little, and finds room whatever scripts have stored.
static void CheckRoom(std::string_view key, std::size_t valueSize)
{
    // The check applies only during a script call; the program's own writes skip it. The message
    // quotes at most 100 characters of the key, since a script can pass one of any length.
    if (lua::ScriptCall::number() && !Preferences::HasRoom(key, valueSize))
        throw std::length_error("The preferences have no room for \"" + std::string(key.substr(0, 100)) +
                                '"');
}

void LocalPrefs::SetInt(std::string_view key, std::int32_t value)
{
    // A number is counted with size 0, so only its key matters for the check; SetFloat does the
    // same.
    CheckRoom(key, 0);
    Preferences::SetInt(key, value);
}

void LocalPrefs::SetString(std::string_view key, std::string_view value)
{
    // Here the length of the text counts too, since it has no fixed limit.
    CheckRoom(key, value.size());
    Preferences::SetString(key, value);
}

void LocalPrefs::SetFloat(std::string_view key, float value)
{
    CheckRoom(key, 0);
    Preferences::SetFloat(key, value);
}

void LocalPrefs::Save()
{
    // Callers get neither an exception nor a result, so they cannot tell that the values were not
    // written.
    if (Result<void> saved = Preferences::Save(); !saved)
        Log::Error("Preferences are not saved: " + saved.error());
}
