#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// The names of the assets that were asked for, the latest new one first.
class AssetsRecord : public Counted
{
    REGISTERED(AssetsRecord)

public:
    static inline State<Ref<AssetsRecord>> s_CurrentRecord; ///< of this program run

    std::vector<std::string> p_Assets;

    void Record(const std::string& assetName);
};
