/*
 * Sets fog on the current Environment under the component's own name as owner, and hands it over
 * with Keep when disabled. XSRenderFog writes its values anew each frame. XSSceneFog runs a
 * routine that calls Step with the progress of the blend, and needs Take to have bound the
 * environment before fog is read or shown.
 */
#include "client/story/stage/XSFog.h"

#include "client/scene/look/HighFog.h"
#include "client/story/stage/StoryScene.h"
#include "engine/objects/Register.h"

REGISTER(XSRenderFog, Component)
{
    c.Field<&XSRenderFog::color>("color");
    c.Field<&XSRenderFog::start>("start");
    c.Field<&XSRenderFog::end>("end");
}

REGISTER(XSSceneFog, Component)
{
    using F = XSSceneFog;
    c.Field<&F::sysFog>("sysFog");
    c.Field<&F::oldSysFog>("oldSysFog");
    c.Field<&F::curSysFog>("curSysFog");
    c.Field<&F::heightFog>("heightFog");
    c.Field<&F::oldHeightFog>("oldHeightFog");
    c.Field<&F::curheightFog>("curheightFog");
    c.Field<&F::isEnter>("isEnter");
    c.Field<&F::curve>("curve");
    c.Field<&F::totalTime>("totalTime");
    c.Operation<&F::StartUpdate>("StartUpdate");
}

void XSRenderFog::Update()
{
    // When another environment has become current, the old one is let go before the new one is
    // set.
    if (m_world != &Environment::current())
        OnDisable();
    m_world = &Environment::current();
    m_world->fogColor.Set(*this, color);
    m_world->fogStart.Set(*this, start);
    m_world->fogEnd.Set(*this, end);
}

void XSRenderFog::OnDisable()
{
    if (m_world)
        m_world->Keep(*this);
}

void XSSceneFog::Start()
{
    Take();
}

void XSSceneFog::Take()
{
    // Binds once, so the old values remain those from before the first blend even if StartUpdate
    // ran ahead of Start.
    if (m_world)
        return;
    m_world = &Environment::current();
    m_heightFog = HighFog::Insatnce();
    oldSysFog = fog();
    oldHeightFog = highFog();
}

Vector2 XSSceneFog::highFog() const
{
    return m_heightFog ? Vector2(m_heightFog->start, m_heightFog->end) : Vector2(0);
}

void XSSceneFog::Show(Vector2 sys, Vector2 height, float weight)
{
    m_world->fogStart.Set(*this, sys.x, weight);
    m_world->fogEnd.Set(*this, sys.y, weight);
    if (!m_heightFog)
        return;
    m_heightFog->start.Set(*this, height.x, weight);
    m_heightFog->end.Set(*this, height.y, weight);
}

void XSSceneFog::StartUpdate(bool enter, Vector2 sys, Vector2 height)
{
    Take(); // the value may change before its first frame
    sysFog = sys;
    heightFog = height;
    isEnter = enter;
    // The end of the distance fog stands for all values here, since Show writes them together.
    m_isShown = m_world->fogEnd.isOverriddenBy(*this);
    m_from = fog();
    m_fromHigh = highFog();
    StopAllRoutines();
    // Without an active object no routine can run, so the blend jumps to its end.
    if (sceneObject()->activeInHierarchy())
        StartRoutine(StoryScene::Blend(this, curve, totalTime, &Step));
    else
        Step(*this, 1);
}

void XSSceneFog::Step(Component& component, float value)
{
    auto& self = static_cast<XSSceneFog&>(component);
    if (!self.isEnter)
    {
        // Leaving keeps the fog found at the beginning and lowers its weight: at 0.25 the weight
        // is 0.75.
        if (self.m_isShown)
            self.Show(self.m_from, self.m_fromHigh, 1 - value);
        return;
    }
    // Fog that is already shown keeps full weight and its values move: from 10 to 30, 0.25 gives
    // 15. Otherwise the values are fixed and the weight grows.
    if (self.m_isShown)
        self.Show(glm::mix(self.m_from, self.sysFog, value), glm::mix(self.m_fromHigh, self.heightFog, value),
                  1);
    else
        self.Show(self.sysFog, self.heightFog, value);
    self.curSysFog = self.fog();
    self.curheightFog = self.highFog();
}

/// The fog stays as it is, unless the scene has a look of its own.
void XSSceneFog::OnDisable()
{
    StopAllRoutines();
    if (m_world)
        m_world->Keep(*this);
    if (!m_heightFog)
        return;
    m_heightFog->start.Keep(*this);
    m_heightFog->end.Keep(*this);
}
