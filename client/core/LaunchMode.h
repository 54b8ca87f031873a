#pragma once

#include "engine/objects/State.h"

/// Source of content and scripts. The launcher offers these values as static properties of its own.
struct LaunchMode
{
    static inline State<bool> assetBundleMode = false; ///< from bundles; set by the launcher's first step
    static inline State<bool> assetBundleModeLocalCode =
        false;                                         ///< scripts from loose files, content from bundles
    static inline State<bool> assetRecordMode = false; ///< requested asset names are recorded
};
