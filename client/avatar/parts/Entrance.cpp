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
    const auto isLate = [this] { return !m_held.empty() && Clock::unscaledTime() > m_since + c_patience; };
    do
        co_await NextFrame();
    while ((isLoading() || !AssetPreparation::IsReady()) && !isLate());
    End();
}

void Entrance::End()
{
    m_isUnderWay = false;
    std::list<ActivationHold> held;
    held.swap(m_held);
    held.clear();
    m_wait.Drop();
}

void Entrance::Admit(SceneObject& object)
{
    if (!m_isUnderWay)
        return;
    m_held.remove_if([](const ActivationHold& hold) { return !hold.object(); });
    if (m_held.empty())
        m_since = Clock::unscaledTime();
    if (std::ranges::find(m_held, &object, &ActivationHold::object) == m_held.end())
        m_held.emplace_back(object);
}
