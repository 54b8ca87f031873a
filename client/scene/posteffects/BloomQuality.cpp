/*
 * Keeps two bloom effects switched off and, on request, ties the post-processing layer to the
 * quality level. OnCreate finds the layer, subscribes to level changes and applies the present
 * level. From then on, level changes and setters that receive a new value lead to UpdateQuality,
 * which may be called at any time because it checks its references.
 */
#include "client/scene/posteffects/BloomQuality.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(BloomQuality::BloomType)
{
    c.Value("HM", BloomQuality::BloomType::HM);
    c.Value("ZEK", BloomQuality::BloomType::ZEK);
    c.Value("M", BloomQuality::BloomType::M);
}

REGISTER(BloomQuality, Component)
{
    c.Field<&BloomQuality::isUI>("isUI");
    c.Field<&BloomQuality::m_Bloom>("m_Bloom", Marks::Content);
    c.Field<&BloomQuality::m_BloomPlus>("m_BloomPlus", Marks::Content);
    c.Field<&BloomQuality::bloomThreshold>("bloomThreshold");
    c.Field<&BloomQuality::bloomType>("bloomType");
    c.Field<&BloomQuality::checkPostState>("checkPostState");
    c.Field<&BloomQuality::m_BloomActive>("m_BloomActive", Marks::Content);
    c.Field<&BloomQuality::m_BloomPlusState>("m_BloomPlusState", Marks::Content);
    c.Field<&BloomQuality::ppl>("ppl", Marks::ReadWrite);
    c.Property<&BloomQuality::bloom>("bloom");
    c.Property<&BloomQuality::bloomPlus>("bloomPlus");
    c.Property<&BloomQuality::bloomActive, &BloomQuality::setBloomActive>("bloomActive");
    c.Property<&BloomQuality::bloomPlusState, &BloomQuality::setBloomPlusState>("bloomPlusState");
    c.Operation<&BloomQuality::UpdateQuality>("UpdateQuality");
}

void BloomQuality::OnCreate()
{
    ppl = GetComponent<PostProcessLayer>();
    if (ppl)
        ppl->volumeMask = Layers::Bit(Layers::Find("UIModel"));
    // The event reports changes only, so the direct call after it applies the level that holds
    // already.
    QualityManager::onChange.Add(this, &BloomQuality::OnQualityChange);
    UpdateQuality();
}

void BloomQuality::OnDestroy()
{
    // Must name the same object and method as Add, or the event would go on calling a destroyed
    // component.
    QualityManager::onChange.Remove(this, &BloomQuality::OnQualityChange);
}

void BloomQuality::setBloomActive(bool active)
{
    if (std::exchange(m_BloomActive, active) != active)
        UpdateQuality();
}

void BloomQuality::setBloomPlusState(std::int32_t state)
{
    // The state starts at -1, so a first call with 0 counts as a change.
    if (std::exchange(m_BloomPlusState, state) != state)
        UpdateQuality();
}

void BloomQuality::UpdateQuality()
{
    if (m_BloomPlus)
        m_BloomPlus->setEnabled(false);
    if (m_Bloom)
        m_Bloom->setEnabled(false);
    // Without checkPostState the layer keeps its enabled state. With it, the layer is off at Low
    // and on at higher levels.
    if (ppl && checkPostState)
        ppl->setEnabled(QualityManager::currentLevel() > QualityManager::QualityLevel::Low);
}
