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
    Environment& world = Environment::current();
    world.fogColor = color;
    world.fogStart = start;
    world.fogEnd = end;
}

void XSSceneFog::Start()
{
    Take();
}

void XSSceneFog::Take()
{
    if (m_world)
        return;
    m_world = &Environment::current();
    oldSysFog = {m_world->fogStart, m_world->fogEnd};
    m_heightFog = HighFog::Insatnce();
    if (m_heightFog)
        oldHeightFog = {m_heightFog->start, m_heightFog->end};
}

void XSSceneFog::SetFog(Vector2 sys, Vector2 height)
{
    m_world->fogStart = sys.x;
    m_world->fogEnd = sys.y;
    if (!m_heightFog)
        return;
    m_heightFog->start = height.x;
    m_heightFog->end = height.y;
}

void XSSceneFog::StartUpdate(bool enter, Vector2 sys, Vector2 height)
{
    Take(); // the value may change before its first frame
    sysFog = sys;
    heightFog = height;
    isEnter = enter;
    StopAllRoutines();
    if (sceneObject()->activeInHierarchy())
        StartRoutine(StoryScene::Blend(this, curve, totalTime, &Step));
    else
        Step(*this, 1);
}

void XSSceneFog::Step(Component& component, float value)
{
    auto& self = static_cast<XSSceneFog&>(component);
    if (self.isEnter)
    {
        self.curSysFog = glm::mix(self.oldSysFog, self.sysFog, value);
        self.curheightFog = glm::mix(self.oldHeightFog, self.heightFog, value);
        return self.SetFog(self.curSysFog, self.curheightFog);
    }
    self.SetFog(glm::mix(self.curSysFog, self.oldSysFog, value),
                glm::mix(self.curheightFog, self.oldHeightFog, value));
}
