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
    const auto isLate = [this] { return !m_waiting.empty() && Clock::unscaledTime() > m_since + c_patience; };
    do
        co_await NextFrame();
    while ((isLoading() || !AssetPreparation::IsReady()) && !isLate());
    End();
}

void Entrance::End()
{
    m_isUnderWay = false;
    for (const Ref<SceneObject>& object : std::exchange(m_waiting, {}))
        if (object)
            object->SetActive(true);
    m_wait.Drop();
}

void Entrance::SetActive(SceneObject& object, bool active)
{
    if (!m_isUnderWay)
        return object.SetActive(active);
    if (m_waiting.empty())
        m_since = Clock::unscaledTime();
    std::erase(m_waiting, &object);
    if (active)
        m_waiting.emplace_back(&object);
    object.SetActive(false);
}
