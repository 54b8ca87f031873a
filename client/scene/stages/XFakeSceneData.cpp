/*
 * Finds or creates named groups below ParentGameObject, sorts the listed objects into them and
 * records the length as the position of a further group, so that running it again adds no second
 * set of groups.
 */
#include "client/scene/stages/XFakeSceneData.h"

#include "engine/objects/Register.h"

REGISTER(XFakeSceneData, Component)
{
    c.Field<&XFakeSceneData::ParentGameObject>("ParentGameObject");
    c.Field<&XFakeSceneData::Load_Objects>("Load_Objects");
    c.Field<&XFakeSceneData::Move_Objects>("Move_Objects");
    c.Field<&XFakeSceneData::length>("length");
    c.Operation<&XFakeSceneData::CreateNode>("CreateNode");
}

void XFakeSceneData::CreateNode()
{
    if (!ParentGameObject)
        return;
    Transform* root = ParentGameObject->transform();
    const auto group = [&](const char* name, const std::vector<Ref<SceneObject>>& objects)
    {
        Transform* node = root->Find(name);
        if (!node)
            node = SceneObject::Make(name, root)->transform();
        for (const Ref<SceneObject>& object : objects)
            if (object && object->transform()->parent() != node)
                object->transform()->SetParent(node);
        return node;
    };
    // An object in both lists ends up in Move_Objects, which is sorted later.
    group("Load_Objects", Load_Objects);
    group("Move_Objects", Move_Objects);
    group("Length", {})->setPosition({length, 0, 0});
}
