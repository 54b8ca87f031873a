#pragma once

#include "engine/objects/Clock.h"
#include "engine/objects/Component.h"

/// A moment from which whole seconds are counted, by the wall clock.
class SecondsSince
{
public:
    /// True, and the count begins anew, when so many seconds are over. Whole minutes do not count.
    bool Reach(std::int64_t seconds);

private:
    std::int64_t m_LastTime = Clock::utcTicks();
};

/// A page of the overlay that follows live data: it refreshes when it starts, and then every few seconds while it is
/// active.
class ProfilerPage : public Component
{
protected:
    /// Finds the parts of the template, once.
    virtual void Bind() = 0;
    virtual void Refresh() = 0;

    void Start() override;
    void Update() override;

private:
    SecondsSince m_refreshed;
};
