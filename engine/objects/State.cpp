/*
 * Calls the reset function of each linked state, the last constructed first.
 */
#include "engine/objects/State.h"

constinit detail::StateLink* detail::StateLink::s_first = nullptr;

void detail::StateLink::ResetAll()
{
    for (StateLink* state = s_first; state; state = state->m_next)
        state->m_reset(*state);
}
