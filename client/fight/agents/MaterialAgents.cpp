#include "client/fight/agents/MaterialAgents.h"

#include "client/assets/XShader.h"
#include "client/fight/looks/XMaterialComponent.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using VIrad::Fight::Util::FtTime;

REGISTER(EtBodyAgent, Counted)
{
    c.Property<&EtBodyAgent::renderer, &EtBodyAgent::setRenderer>("renderer");
    c.Operation<&EtBodyAgent::Reset>("Reset");
    c.Operation<&EtBodyAgent::Clean>("Clean");
}

void EtBodyAgent::setRenderer(Renderer* renderer)
{
    if (renderer == m_renderer)
        return;
    Reset();
    m_renderer = renderer;
}

void EtBodyAgent::Clean()
{
    Reset();
    m_renderer = nullptr;
}

// Another material.

REGISTER(EtBodyMaterial, EtBodyAgent) {}

Material* EtBodyMaterial::Wear(Material& material)
{
    if (!m_renderer || !m_renderer->sharedMaterial())
        return nullptr;
    if (!std::exchange(m_isOn, true))
        old_Material = m_renderer->sharedMaterials();
    m_renderer->setSharedMaterials({&material});
    Material* own = m_renderer->material();
    own->setMainTexture(old_Material.front()->mainTexture());
    return own;
}

void EtBodyMaterial::TakeOff()
{
    if (std::exchange(m_isOn, false) && m_renderer)
        m_renderer->setSharedMaterials(std::move(old_Material));
    old_Material.clear();
}

// A flash.

REGISTER(EtReflectiveAgent, EtBodyAgent)
{
    using A = EtReflectiveAgent;
    c.Constructor<>();
    c.Operation<&A::PlayHitWither>("PlayHitWither", {0.5, 0.3});
    c.Operation<&A::OnReflective>("OnReflective", {2.0});
    c.Operation<&A::CanelReflective>("CanelReflective");
    c.Operation<&A::Update>("Update");
}

void EtReflectiveAgent::DoReflective(Color colora, float range)
{
    Material* material = m_renderer ? m_renderer->material() : nullptr;
    if (!material)
        return;
    const Vector4 color(colora.r, colora.g, colora.b, colora.a);
    std::vector<std::pair<const char*, Vector4>> values;
    if (material->HasProperty("_ColorRange"))
        values = {{"_FlashColor", color}, {"_ColorRange", Vector4(range)}, {"_MatCapPower", Vector4(3)}};
    else if (material->HasProperty("_DiffuseScatteringColor"))
        values = {{"_DiffuseScatteringColor", color},
                  {"_DiffuseScatteringOffset", Vector4(0.1f)},
                  {"_DiffuseScatteringExponent", Vector4(9)}};
    const bool isFirst = m_before.empty();
    for (const auto& [name, value] : values)
    {
        if (!material->HasProperty(name))
            continue;
        if (isFirst)
            m_before.emplace_back(name, material->GetVector(name));
        material->SetVector(name, value);
    }
}

void EtReflectiveAgent::CanelReflective()
{
    breflective = false;
    for (const auto& [name, value] : std::exchange(m_before, {}))
        if (m_renderer && m_renderer->material())
            m_renderer->material()->SetVector(name, value);
}

void EtReflectiveAgent::PlayHitWither(float power, float time)
{
    if (breflective)
        return;
    DoReflective(c_white, power);
    autoClearTime = FtTime::time + time;
}

void EtReflectiveAgent::OnReflective(std::int32_t colorT, float range)
{
    constexpr Color c_red(1, 0, 0, 1), c_green(0, 1, 0, 1), c_yellow(1, 235 / 255.0f, 4 / 255.0f, 1);
    breflective = true;
    DoReflective(colorT == 1 ? c_red : colorT == 2 ? c_green : colorT == 3 ? c_yellow : c_white, range);
}

void EtReflectiveAgent::Update(float, float time)
{
    if (autoClearTime > 0 && time > autoClearTime)
        Reset();
}

void EtReflectiveAgent::Reset()
{
    CanelReflective();
    autoClearTime = 0;
}

// It dissolves.

REGISTER(EtDeadDissolveAgent, EtBodyMaterial)
{
    using A = EtDeadDissolveAgent;
    c.Constructor<>();
    c.Operation<&A::PlayDissovle>("PlayDissovle");
    c.Operation<[](A& a) { a.PlayDissovle(Color(0)); }>("PlayDissovle");
    c.Operation<&A::Update>("Update");
    c.Operation<&A::CanelReflective>("CanelReflective");
}

void EtDeadDissolveAgent::PlayDissovle(Color color)
{
    if (isOn() || !m_renderer)
        return;
    if (color != Color(0))
        pColor = color;
    m_loads.Drop();
    m_loads.Run(Load());
}

Ref<Routine> EtDeadDissolveAgent::Load()
{
    if (!color_Material)
        co_await color_Material.Load("Custom_DissolveEffect.mat");
    m_worn = color_Material ? Wear(*color_Material) : nullptr;
    autoTime = 0;
    if (!m_worn)
        co_return;
    XMaterialComponent::CopyDyes(body(), *m_worn);
    m_worn->SetColor("_DissolveEdgeColor", pColor);
}

void EtDeadDissolveAgent::Update(float deltaTime, float)
{
    constexpr float c_seconds = 2;
    if (!m_worn || autoTime >= 1)
        return;
    autoTime += deltaTime / c_seconds;
    m_worn->SetFloat("_DissolveThreshold", autoTime);
}

void EtDeadDissolveAgent::Reset()
{
    m_loads.Drop();
    m_worn = nullptr;
    autoTime = 0;
    TakeOff();
}

// A ghost, and a stone.

REGISTER(EtGhostEyeAgent, EtBodyMaterial)
{
    c.Constructor<>();
    c.Operation<&EtGhostEyeAgent::PlayGhostEye>("PlayGhostEye");
}

void EtGhostEyeAgent::PlayGhostEye()
{
    Shader* shader = isOn() ? nullptr : XShader::GetShader("X_Shader/D_Effect/GhostEye");
    if (shader)
        Wear(*New<Material>(shader));
}

REGISTER(EtStoneAgent, EtBodyMaterial)
{
    c.Constructor<>();
    c.Operation<&EtStoneAgent::IntoStoneState>("IntoStoneState");
    c.Operation<&EtStoneAgent::OutStoneState>("OutStoneState");
}

void EtStoneAgent::IntoStoneState(const std::string& name)
{
    m_loads.Drop();
    m_loads.Run(Load(name + ".mat"));
}

Ref<Routine> EtStoneAgent::Load(std::string name)
{
    if (!color_Material) // the first one stays
        co_await color_Material.Load(std::move(name));
    if (color_Material)
        Wear(*color_Material);
}

void EtStoneAgent::Reset()
{
    m_loads.Drop();
    TakeOff();
}
