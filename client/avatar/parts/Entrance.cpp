/*
 * Holds back objects admitted while loading goes on and releases them together in End, which the
 * routine started by Begin calls.
 */
#include "client/avatar/parts/Entrance.h"

#include "engine/assets/AssetPreparation.h"
#include "engine/objects/Clock.h"

void Entrance::Begin(std::function<bool()> isLoading)
{
    m_isUnderWay = true;
    m_wait.Run(Wait(std::move(isLoading)));
}

Ref<Routine> Entrance::Wait(std::function<bool()> isLoading)
{
    constexpr double c_patience = 1; // seconds
    // Counts from the first object held: if it came at 10.0, the wait ends after 11.0. While
    // nothing is held, there is no limit.
    const auto isLate = [this]
    { return !m_held.objects().empty() && Clock::unscaledTime() > m_since + c_patience; };
    do
        co_await NextFrame();
    while ((isLoading() || !AssetPreparation::IsReady()) && !isLate());
    End();
}

void Entrance::End()
{
    // Cleared first, so that an Admit during the release holds nothing.
    m_isUnderWay = false;
    m_held.Release();
    m_wait.Drop();
}

void Entrance::Admit(SceneObject& object)
{
    if (!m_isUnderWay)
        return;
    if (std::ranges::none_of(m_held.objects(), &Ref<SceneObject>::operator bool))
        m_since = Clock::unscaledTime();
    m_held.Add(object);
}
