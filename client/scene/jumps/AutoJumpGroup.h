#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

class AutoJumpLinks;

/// Row of jumps that a character makes one after the other. The jumping code counts them here.
class AutoJumpGroup : public Component
{
    REGISTERED(AutoJumpGroup)

public:
    static inline State<std::int32_t> count = 0; ///< groups in all open scenes

    std::string groupName;
    std::int32_t jumpstep = 0;                          ///< jumps made
    std::map<std::int32_t, Ref<AutoJumpLinks>> m_jumps; ///< by their ids

    bool jumpFinish() const { return jumpstep >= static_cast<std::int32_t>(m_jumps.size()); }

protected:
    void Start() override;
    void OnDestroy() override;

private:
    bool m_isCounted = false;
};
