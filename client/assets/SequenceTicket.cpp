/*
 * A ticket's end blocks until `s_now` reaches its turn, then wakes all waiters.
 */
#include "client/assets/SequenceTicket.h"

std::atomic<int> SequenceTicket::s_last = 0, SequenceTicket::s_now = 0;

SequenceTicket::~SequenceTicket()
{
    for (int now; (now = s_now) != m_turn;)
        s_now.wait(now);
    ++s_now;
    s_now.notify_all();
}
