#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Sets the crash-report agent up for this application.
class PlugManager : public Component
{
    REGISTERED(PlugManager)

public:
    static PlugManager* Instance();

    /// Once the configuration has been read.
    void InitBugly();

private:
    static inline State<Ref<PlugManager>> s_Instance;

    // The application's numbers with the agent's service.
    std::string BuglyAppIDForiOS;
    std::string BuglyAppIDForAndroid;
    std::string BuglyAppIDForAndroidTest; ///< development builds
};
