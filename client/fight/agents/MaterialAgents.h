#pragma once

#include "client/assets/HeldAsset.h"
#include "client/fight/agents/Loads.h"
#include "engine/rendering/renderers/Renderer.h"

// What changes how the body of an entity is drawn. Each has its own copy of the materials that it uses.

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
    bool isOn() const { return m_isOn; }
    /// What it wears else; only while it is on.
    const Material& body() const { return *old_Material.front(); }
    /// Its own copy, with the body's picture.
    Material* Wear(Material& material);
    void TakeOff();

private:
    std::vector<Ref<Material>> old_Material;
    bool m_isOn = false;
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
    void DoReflective(Color colora, float range);

    std::vector<std::pair<std::string, Vector4>> m_before; ///< what it changed
    bool breflective = false;
    double autoClearTime = 0; ///< 0 for none
};

/// It dissolves.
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

    AssetManagement::HeldAsset<Material> color_Material;
    Ref<Material> m_worn;
    Color pColor{1, 0, 0, 1};
    float autoTime = 0;
    Loads m_loads;
};

/// It shines like a ghost.
class EtGhostEyeAgent : public EtBodyMaterial
{
    REGISTERED(EtGhostEyeAgent)

public:
    void PlayGhostEye();
};

/// It is turned to stone.
class EtStoneAgent : public EtBodyMaterial
{
    REGISTERED(EtStoneAgent)

public:
    void IntoStoneState(const std::string& name);
    void OutStoneState() { Reset(); }
    void Reset() override;

private:
    Ref<Routine> Load(std::string name);

    AssetManagement::HeldAsset<Material> color_Material;
    Loads m_loads;
};

} // namespace VIrad::Scene
