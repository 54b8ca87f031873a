#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// Names of all requested assets, newest first.
class AssetsRecord : public Counted
{
    REGISTERED(AssetsRecord)

public:
    static inline State<Ref<AssetsRecord>> s_CurrentRecord; ///< of this program run

    std::vector<std::string> p_Assets;

    void Record(const std::string& assetName);
};
