#include "engine/objects/Event.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"

/// One copy of a tree on its way: what stands for what, so that references inside it can follow.
struct Copying
{
    static Ref<SceneObject> Copy(const SceneObject& original)
    {
        Copying copying;
        Ref<SceneObject> root = SceneObject::MakeTemplate(original.name() + "(Clone)");
        copying.Build(original, *root);
        for (auto [from, to] : copying.m_components)
            copying.CopyFields(*from, *to);
        return root;
    }

    static void Place(const Ref<SceneObject>& copy, Transform* parent, bool keepWorld,
                      const SceneObject& original)
    {
        Transform& transform = *copy->m_transform;
        copy->handle()->Retain(); // the scene or the parent owns it from now on
        if (parent)
            transform.Attach(parent, parent->childCount());
        Scene* scene = parent             ? parent->sceneObject()->scene()
                       : original.scene() ? original.scene()
                                          : nullptr;
        if (!scene && !(parent && parent->sceneObject()->isTemplate()))
            scene = Scenes::active();
        copy->EnterScene(scene);
        if (keepWorld)
        {
            transform.setPosition(original.transform()->position());
            transform.setRotation(original.transform()->rotation());
        }
        transform.ParentWritten(keepWorld);
    }

private:
    void Build(const SceneObject& from, SceneObject& to)
    {
        to.tag = from.tag;
        to.m_layer = from.m_layer;
        to.m_activeSelf = from.m_activeSelf;
        to.hidden = from.hidden;
        m_copies.emplace(&from, &to);
        for (const Component* component : from.m_components)
        {
            if (component->m_ending)
                continue;
            Component* copy = component == from.m_transform && component->classRecord().name() == "Transform"
                                  ? to.m_transform
                                  : to.AddComponent(component->classRecord());
            copy->m_enabled = component->m_enabled;
            m_copies.emplace(component, copy);
            m_components.emplace_back(component, copy);
        }
        for (const Transform* child : from.m_transform->children())
            if (!child->sceneObject()->isEnding())
                Build(*child->sceneObject(), *SceneObject::Make(child->name(), to.m_transform));
    }

    void CopyFields(const Component& from, Component& to)
    {
        auto* source = const_cast<Component*>(&from);
        for (const Property* property : from.classRecord().contentFields())
        {
            if (property->isField() && property->type->callback)
                CopyEvent(*static_cast<Ref<EventBase>*>(property->At(source)),
                          *static_cast<Ref<EventBase>*>(property->At(&to)));
            else if (property->isField())
            {
                property->type->Assign(property->At(&to), property->At(source));
                Follow(*property->type, property->At(&to));
            }
            else if (property->get && property->set)
            {
                CallStore store;
                void* value = store.Make(*property->type, false);
                property->get(source, value);
                store.MarkConstructed(value);
                void* written = store.Make(*property->written);
                Recast(*property->type, value, *property->written, written);
                Follow(*property->written, written);
                property->set(&to, written);
            }
        }
    }

    /// Each object has its own event; only what content set up comes along.
    void CopyEvent(const Ref<EventBase>& from, const Ref<EventBase>& to)
    {
        if (!from || !to)
            return;
        to->contentListeners = from->contentListeners;
        Follow(TypeOf<std::vector<ContentListener>>(), &to->contentListeners);
    }

    /// Points references to originals inside the tree at their copies.
    void Follow(const Type& type, void* at)
    {
        switch (type.kind)
        {
        case Kind::Reference:
            if (Counted* copy = CopyOf(static_cast<Ref<Counted>*>(at)->get()))
                *static_cast<Ref<Counted>*>(at) = copy;
            break;
        case Kind::Pointer:
            if (Counted* copy = CopyOf(*static_cast<Counted**>(at)))
                *static_cast<Counted**>(at) = copy;
            break;
        case Kind::Backward:
            if (Counted* copy = CopyOf(static_cast<Weak<Counted>*>(at)->get()))
                *static_cast<Weak<Counted>*>(at) = Weak<Counted>(copy);
            break;
        case Kind::List:
            if (HoldsReferences(*type.element))
                for (std::size_t i = 0, count = type.list->size(at); i < count; ++i)
                    Follow(*type.element, type.list->at(at, i));
            break;
        case Kind::Record:
            for (const Property* property : type.classRecord().contentFields())
                if (property->isField())
                    Follow(*property->type, property->At(at));
            break;
        default:
            break;
        }
    }

    static bool HoldsReferences(const Type& type)
    {
        return type.kind >= Kind::Record && type.kind <= Kind::Map;
    }

    Counted* CopyOf(const Counted* original) const
    {
        auto at = m_copies.find(original);
        return at == m_copies.end() ? nullptr : at->second;
    }

    std::unordered_map<const Counted*, Counted*> m_copies;
    std::vector<std::pair<const Component*, Component*>> m_components;
};

namespace
{
SceneObject* Activate(const Ref<SceneObject>& copy)
{
    SceneObject* root = copy;
    if (!root->isTemplate())
        Lifetime::Update(std::span(&root, 1));
    return copy;
}
} // namespace

SceneObject* Instantiate(const SceneObject* original, Transform* parent, bool keepWorld)
{
    if (!original)
        throw std::invalid_argument("There is nothing to copy");
    Ref<SceneObject> copy = Copying::Copy(*original);
    Copying::Place(copy, parent, keepWorld, *original);
    return Activate(copy);
}

SceneObject* Instantiate(const SceneObject* original, Vector3 position, Quaternion rotation,
                         Transform* parent)
{
    if (!original)
        throw std::invalid_argument("There is nothing to copy");
    Ref<SceneObject> copy = Copying::Copy(*original);
    Copying::Place(copy, parent, false, *original);
    copy->transform()->setPosition(position);
    copy->transform()->setRotation(rotation);
    return Activate(copy);
}

Component* Instantiate(const Component* original, Transform* parent, bool keepWorld)
{
    if (!original || !original->sceneObject())
        throw std::invalid_argument("There is nothing to copy");
    const auto& components = original->sceneObject()->components();
    auto index = std::find(components.begin(), components.end(), original) - components.begin();
    Ref<SceneObject> copy = Copying::Copy(*original->sceneObject());
    Ref<Component> wanted = copy->components()[index];
    Copying::Place(copy, parent, keepWorld, *original->sceneObject());
    Activate(copy);
    return wanted;
}
