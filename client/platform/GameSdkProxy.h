#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

#include <optional>

/// The bridge to the publishing channel's SDK.
class GameSdkProxy : public Component
{
    REGISTERED(GameSdkProxy)

public:
    /// Made on first use; lives for the whole run.
    static GameSdkProxy* instance();

    Action<std::string> onAdapterEvent; ///< the insets of a notch: left|right|width|height
    Action<> onAppEixtEvent;            ///< the player asked to quit

    /// None without a login.
    std::optional<std::string> GetUID() const;
    bool IsScreenAdapt();
    /// The answer arrives in `onAdapterEvent`.
    void StartScreenAdaptation();
};
