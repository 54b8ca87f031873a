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

static Vector2 FogRange()
{
    return {Environment::current().fogStart, Environment::current().fogEnd};
}

static void SetFogRange(Vector2 range)
{
    Environment::current().fogStart = range.x;
    Environment::current().fogEnd = range.y;
}

static void SetHeightRange(Vector2 range)
{
    if (HighFog* fog = HighFog::Insatnce())
    {
        fog->start = range.x;
        fog->end = range.y;
    }
}

void XSRenderFog::Update()
{
    Environment::current().fogColor = color;
    SetFogRange({start, end});
}

void XSSceneFog::Start()
{
    Take();
}

void XSSceneFog::Take()
{
    if (std::exchange(m_hasOld, true))
        return;
    oldSysFog = FogRange();
    if (const HighFog* fog = HighFog::Insatnce())
        oldHeightFog = {fog->start, fog->end};
}

void XSSceneFog::StartUpdate(bool enter, Vector2 sys, Vector2 height)
{
    Take(); // it may be told before its first frame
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
        SetFogRange(self.curSysFog);
        SetHeightRange(self.curheightFog);
        return;
    }
    SetFogRange(glm::mix(self.curSysFog, self.oldSysFog, value));
    SetHeightRange(glm::mix(self.curheightFog, self.oldHeightFog, value));
}
