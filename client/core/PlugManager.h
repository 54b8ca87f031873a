#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Initialises the crash-report agent for this application.
class PlugManager : public Component
{
    REGISTERED(PlugManager)

public:
    static PlugManager* Instance();

    /// Call it once the configuration has been read.
    void InitBugly();

private:
    static inline State<Ref<PlugManager>> s_Instance;

    // Ids of the application with the service.
    std::string BuglyAppIDForiOS;
    std::string BuglyAppIDForAndroid;
    std::string BuglyAppIDForAndroidTest; ///< development builds
};
