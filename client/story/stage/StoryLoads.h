#pragma once

#include "client/core/XSInterface.h"

/// Loads what the characters of a controller are to wear. The templates stay until the controller ends.
class StoryLoads
{
public:
    StoryLoads() = default;
    /// A copy of the controller loads its own.
    StoryLoads(const StoryLoads&) {}
    StoryLoads& operator=(const StoryLoads&) { return *this; }
    ~StoryLoads() { GiveBack(); }

    /// Routine for the controller to run; null without the game.
    Ref<Routine> Load(const StoryPartRequest& request, std::function<void(StoryPartRequest&)> done);
    void Keep(Object* taken) { m_taken.emplace_back(taken); }
    void GiveBack();

private:
    std::vector<Ref<Object>> m_taken;
};
