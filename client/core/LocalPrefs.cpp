#include "client/core/LocalPrefs.h"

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

void LocalPrefs::Save()
{
    if (Result<void> saved = Preferences::Save(); !saved)
        Log::Error("Preferences are not saved: " + saved.error());
}
