#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "client/fight/looks/BodyMaterials.h"

// Agents that change how an entity's body is drawn. Each has its own copies of the materials that it uses.

namespace VIrad::Scene
{

class EtBodyAgent : public Counted
{
    REGISTERED(EtBodyAgent)

public:
    Renderer* renderer() const { return m_renderer; }
    /// Another one is another body.
    void setRenderer(Renderer* renderer);
    /// The body looks as it did.
    virtual void Reset() {}
    void Clean();

protected:
    Ref<Renderer> m_renderer;
};

/// Draws the body with another material for a while.
class EtBodyMaterial : public EtBodyAgent
{
    REGISTERED(EtBodyMaterial)

public:
    void Reset() override { TakeOff(); }

protected:
    void Wear(Material& material);
    void TakeOff();
    /// Copies of the material in use; empty while the agent is idle.
    const BodyMaterials::Materials& worn() const { return m_worn; }

private:
    BodyMaterials::Materials m_worn;
};

/// A flash in a colour when it is hit.
class EtReflectiveAgent : public EtBodyAgent
{
    REGISTERED(EtReflectiveAgent)

public:
    /// White, for so long.
    void PlayHitWither(float power, float time);
    /// 1 red, 2 green, 3 yellow, else white; until it is cancelled.
    void OnReflective(std::int32_t colorT, float range);
    void CanelReflective();
    void Update(float deltaTime, float time);
    void Reset() override;

private:
    using Numbers = std::vector<std::pair<const char*, float>>;

    /// Values of a material that a flash changes.
    struct Look
    {
        Ref<Material> material;
        const char* colorName; ///< null when the colour stays
        Color color;
        Numbers numbers;

        void PutOn() const;
    };

    void DoReflective(Color colora, float range);

    std::vector<Look> m_before; ///< of what flashes, also when the body wears something else by now
    bool breflective = false;
    double autoClearTime = 0; ///< 0 when no flash is to end
};

/// Dissolves the body.
class EtDeadDissolveAgent : public EtBodyMaterial
{
    REGISTERED(EtDeadDissolveAgent)

public:
    /// The colour of the edge; clear keeps the one before.
    void PlayDissovle(Color color);
    void Update(float deltaTime, float time);
    void CanelReflective() { Reset(); }
    void Reset() override;

private:
    Ref<Routine> Load();

    AssetManagement::HeldAsset<Material> m_pattern;
    Color pColor{1, 0, 0, 1};
    float autoTime = 0;
    LatestRequest m_load;
};

/// Draws the body with the ghost shader.
class EtGhostEyeAgent : public EtBodyMaterial
{
    REGISTERED(EtGhostEyeAgent)

public:
    void PlayGhostEye();
};

/// Draws the body as stone.
class EtStoneAgent : public EtBodyMaterial
{
    REGISTERED(EtStoneAgent)

public:
    void IntoStoneState(const std::string& name);
    void OutStoneState() { Reset(); }
    void Reset() override;

private:
    Ref<Routine> Load(std::string name);

    AssetManagement::HeldAsset<Material> m_pattern;
    LatestRequest m_load;
};

} // namespace VIrad::Scene
