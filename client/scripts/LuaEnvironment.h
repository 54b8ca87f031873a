#pragma once

#include "client/scripts/LuaLoader.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Runs the game's scripts: first the launcher's before the content update, then, as a component, the start and
/// main modules. Their state is the one of `LuaState`.
class LuaEnvironment : public Component
{
    REGISTERED(LuaEnvironment)

public:
    static LuaEnvironment* Instance() { return m_Instance; }
    /// The functions that every script may use beside `native`, in Lua.
    static const char* const c_globals;
    static inline State<Callback<void, std::string>>
        onSyncScriptLoad; ///< a module has been read ahead of its first use

    /// Defines the scripts' basic functions and runs the package's launcher script; once for each state. A downloaded one
    /// runs when the component is added, after the update check.
    static void CreateLuaEnv();

    /// Starts the game's scripts. They have taken over when `initProgress` is 10, or never when `startError` says
    /// why not.
    void LuaMain();
    float initProgress = 0;       ///< below 1 while scripts load, below 2 while they get ready
    std::string initProgressText; ///< what they say about it
    const std::string& startError() const { return m_startError; }

    void AddPreLoadScript(std::string path) { m_LuaLoader->AddPreLoadScript(std::move(path)); }
    LuaLoader* Loader() const { return m_LuaLoader; }

    /// Lets the collector work harder the more memory the scripts take from now on.
    void GCOptimize();
    void GC() {}                    ///< for the asset manager's event; nothing needs to be done
    std::int32_t baseMem = 0;       ///< thousands of kilobytes at that time; 0 while this is off
    std::int32_t stepBaseMem = 200; ///< the lowest step multiplier

protected:
    void OnCreate() override;
    void Update() override;
    void OnDestroy() override;

private:
    Ref<Routine> StartScripts();

    static inline State<Ref<LuaEnvironment>> m_Instance;

    Ref<LuaLoader> m_LuaLoader;
    std::string m_startError;
};
