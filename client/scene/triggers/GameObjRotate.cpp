#include "client/scene/triggers/GameObjRotate.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(GameObjRotate, Component)
{
    c.Field<&GameObjRotate::axis>("axis");
    c.Field<&GameObjRotate::rate>("rate");
}

void GameObjRotate::Update()
{
    transform()->Rotate(axis * static_cast<float>(Clock::deltaTime()) * rate);
}
