#pragma once

#include <atomic>

/// Those that hold one leave in the order in which they came, on whatever threads: a small file does not overtake a
/// large one that takes longer to digest.
class SequenceTicket
{
public:
    SequenceTicket() : m_turn(s_last++) {}
    ~SequenceTicket();
    SequenceTicket(const SequenceTicket&) = delete;

private:
    // Whole ints: the library may miss the wake-up of smaller ones.
    static std::atomic<int> s_last, s_now;

    const int m_turn;
};
