#pragma once

#include "engine/objects/Routine.h"
#include "engine/objects/State.h"

#include <deque>
#include <set>

class Bundle;

/// Finds the source of every module that scripts require: in the script bundle, in the overlay bundle that may lie
/// inside it, or in loose files during development.
class LuaLoader : public Counted
{
public:
    static const std::string s_LuaAssetBundleName;
    static inline State<bool> recordRequire =
        false; ///< writes the names of all modules asked for to "require.log"
    static inline State<bool> assetBundleModeLocalCode =
        false; ///< takes loose files though there is a bundle

    /// The folder of the loose files; ends with "/".
    static const std::string& LuaPath();

    /// The downloaded script bundle or else the shipped one; none when neither opens. A downloaded one that does
    /// not open is deleted. `path` is the one tried last.
    static Ref<Bundle> OpenScriptBundle(std::string& path);
    static Ref<Bundle> OpenShippedScripts(std::string& path);

    /// Begins to load; `LuaEnvironment::Instance` must be there.
    LuaLoader();

    float initPrgoress = 0; ///< 1 once modules can be asked for
    /// Why that will never be; empty while all is well.
    const std::string& error() const { return m_error; }

    /// None for an unknown module. For a loose file its path takes the name's place.
    std::optional<std::string> LoadData(std::string& filepath);

    /// Reads the module ahead of its first use.
    void AddPreLoadScript(std::string name);

    Ref<Routine> LoadLuaAssetBundle();
    Ref<Routine> PreLoadScript();

private:
    std::optional<std::string> TakePreloaded(const std::string& name);
    std::optional<std::string> LoadFromBundles(std::string name);
    void Record(const std::string& name) const;

    static inline State<std::string> s_LuaPath;

    std::set<std::string> m_ParentCode; ///< modules of the script bundle; the overlay has the others
    std::unordered_map<std::string, std::string> m_Scripts; ///< read ahead; each goes with its first use
    std::deque<std::string> m_WaitLoadCodeNames;
    Ref<Bundle> m_ScriptsAssetBundle;
    Ref<Bundle> m_TempcodeAssetBundle;
    Ref<Routine> m_WaitLoadCoroutine;
    std::string m_error;
};
