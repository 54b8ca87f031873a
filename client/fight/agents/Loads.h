/*
 * Starts routines on the shared host and remembers them, so that Drop or the destructor can stop
 * those still running.
 */
#pragma once

#include "client/fight/tick/MapFtingPro.h"

namespace VIrad::Scene
{

/// Running loads of an agent, which can be cancelled together.
class Loads
{
public:
    Loads() = default;
    // A copy would stop the same loads when it ends.
    Loads(const Loads&) = delete;
    ~Loads() { Drop(); }

    void Run(Ref<Routine> load)
    {
        std::erase_if(m_running, [](const Ref<Routine>& known) { return known->done(); });
        m_running.push_back(load);
        Mapfting::MapFtingPro::instance()->host()->StartRoutine(std::move(load));
    }
    void Drop()
    {
        // Emptied first, so a Run during Stop cannot disturb the loop.
        for (const Ref<Routine>& load : std::exchange(m_running, {}))
            load->Stop();
    }

private:
    std::vector<Ref<Routine>> m_running;
};

} // namespace VIrad::Scene
