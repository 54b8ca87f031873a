/*
 * Lets destructors finish in turn: each waits until s_now reaches its m_turn, then advances it.
 */
#include "client/assets/InTurn.h"

std::atomic<int> InTurn::s_last = 0, InTurn::s_now = 0;

InTurn::~InTurn()
{
    for (int now; (now = s_now) != m_turn;)
        s_now.wait(now);
    ++s_now;
    s_now.notify_all();
}
