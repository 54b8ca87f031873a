#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Event.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Walk.h"

#include <memory_resource>

/// One copy of a tree on its way: what stands for what, so that references inside it can follow.
class Copying
{
public:
    explicit Copying(const SceneObject* original)
    {
        if (!original)
            throw std::invalid_argument("There is nothing to copy");
        if (s_nested >= c_maxNested)
            throw std::length_error('"' + original->name() + "\" is copied by its own copies without end");
        m_original = original;
        m_root = SceneObject::MakeTemplate(original->name() + "(Clone)");
        Build(*original, *m_root);
        for (auto [from, to] : m_components)
        {
            CopyFields(from->classRecord(), const_cast<Component*>(from), to);
            if (to == to->m_object->m_transform)
                to->m_object->m_transform->Touch();
        }
    }

    /// Moves the copy to its place. None of its callbacks has run yet.
    Transform& Enter(Transform* parent, bool keepWorld)
    {
        Transform& transform = *m_root->m_transform;
        const Transform& from = *m_original->m_transform;
        m_root->Move(parent, parent ? parent->sceneObject()->scene() : Scenes::active());
        if (keepWorld)
            transform.PlaceInWorld(from.position(), from.rotation(), from.lossyScale());
        transform.ParentWritten(keepWorld);
        return transform;
    }

    SceneObject* Activate()
    {
        const struct Nesting
        {
            Nesting() { ++s_nested; }
            ~Nesting() { --s_nested; }
        } nesting;
        m_root->UpdateActive();
        return m_root;
    }

    /// What stands for an object of the tree in the copy: null for what is left out. All others stand for themselves.
    Counted* CopyOf(Counted* original) const
    {
        auto at = m_copies.find(original);
        return at == m_copies.end() ? original : at->second;
    }

private:
    /// What a copy makes while it wakes up makes more in turn. Templates that show each other never end.
    static constexpr int c_maxNested = 16;
    static inline int s_nested = 0;

    void Build(const SceneObject& from, SceneObject& to)
    {
        to.tag = from.tag;
        to.m_layer = from.m_layer;
        to.m_activeSelf = ActiveOverride::Beneath(from); // whoever overrides it does not know the copy
        to.hidden = from.hidden;
        m_copies.emplace(&from, &to);
        for (const Component* component : from.m_components)
        {
            if (component->m_destroyPending || component->classRecord().Is(ClassOf<MadeAtRuntime>()))
                continue;
            Component* copy = to.AddComponent(component->classRecord());
            copy->m_enabled = component->isSwitchedOn();
            m_copies.emplace(component, copy);
            m_components.emplace_back(component, copy);
        }
        for (const Transform* child : from.m_transform->children())
            if (child->GetComponent<MadeAtRuntime>())
                LeaveOut(*child->sceneObject());
            else if (!child->sceneObject()->isDestroyPending())
                Build(*child->sceneObject(), *SceneObject::Make(child->name(), to.m_transform));
    }

    void LeaveOut(const SceneObject& object)
    {
        m_copies.emplace(&object, nullptr);
        for (const Component* component : object.m_components)
            m_copies.emplace(component, nullptr);
        for (const Transform* child : object.m_transform->children())
            LeaveOut(*child->sceneObject());
    }

    void CopyFields(const Class& record, void* from, void* to)
    {
        for (const Property* property : record.contentFields())
        {
            if (!property->isField())
                CopyByCalls(*property, from, to);
            else if (property->type->kind == Kind::Reference && property->type->callback)
                CopyEvent(*static_cast<Ref<EventBase>*>(property->At(from)),
                          *static_cast<Ref<EventBase>*>(property->At(to)));
            else if (property->type->kind != Kind::Callback) // its listeners came at run time
            {
                property->type->Assign(property->At(to), property->At(from));
                Follow(*property->type, property->At(to));
            }
        }
    }

    void CopyByCalls(const Property& property, void* from, void* to)
    {
        if (!property.get || !property.set)
            return;
        ArgumentBuffer store;
        void* value = store.Make(*property.type, false);
        property.get(from, value);
        store.MarkConstructed(value);
        // A list that is handed over where it lies is still the original's.
        bool isInPlace = property.written->kind == Kind::InPlace;
        const Type& written = isInPlace ? *property.written->element : *property.written;
        void* copy = store.Make(written);
        if (!Recast(*property.type, value, written, copy))
            return;
        Follow(written, copy);
        property.set(to, isInPlace ? &copy : copy);
    }

    /// Each object has its own event; only what content set up comes along.
    void CopyEvent(const Ref<EventBase>& from, Ref<EventBase>& to)
    {
        if (!from)
            to = nullptr;
        if (!to)
            return;
        to->contentListeners = from->contentListeners;
        Follow(TypeOf<std::vector<ContentListener>>(), &to->contentListeners);
    }

    /// Points references to originals inside the tree at their copies.
    void Follow(const Type& type, void* at)
    {
        VisitReferences(type, at, [this](const Type& type, void* at) { Redirect(type, at); });
    }

    void Redirect(const Type& type, void* at)
    {
        if (type.kind == Kind::Shared)
            return FollowShared(type, *static_cast<Ref<SharedContainer>*>(at));
        if (type.kind == Kind::Backward)
        {
            Counted* original = static_cast<Weak<Counted>*>(at)->get();
            if (Counted* copy = CopyOf(original); copy != original)
                *static_cast<Weak<Counted>*>(at) = Weak<Counted>(copy);
            return;
        }
        bool isPointer = type.kind == Kind::Pointer;
        Counted* original = isPointer ? *static_cast<Counted**>(at) : static_cast<Ref<Counted>*>(at)->get();
        Counted* copy = Counterpart(original);
        if (copy != original && isPointer)
            *static_cast<Counted**>(at) = copy;
        else if (copy != original)
            *static_cast<Ref<Counted>*>(at) = copy;
    }

    /// What the copy refers to in place of the original, which may be the original itself.
    Counted* Counterpart(Counted* original)
    {
        Counted* known = CopyOf(original);
        if (known != original || !original)
            return known;
        // A plain record belongs to the component whose content it is. Scene objects outside and assets do not.
        const Class& record = original->classRecord();
        if (record.Is(ClassOf<Object>()) || record.isAbstract() || record.contentFields().empty())
            return original;
        Counted* copy = Keep(record.Create(), original);
        CopyFields(record, original, copy);
        return copy;
    }

    void FollowShared(const Type& type, Ref<SharedContainer>& shared)
    {
        if (!shared)
            return;
        auto* copy = static_cast<SharedContainer*>(CopyOf(shared));
        if (copy == shared)
        {
            copy = type.makeShared();
            Keep(copy, shared);
            type.element->Assign(copy->data(), shared->data());
            Follow(*type.element, copy->data());
        }
        shared = copy;
    }

    Counted* Keep(Counted* made, const Counted* original)
    {
        m_records.push_back(Ref<Counted>::Adopt(made->handle()));
        m_copies.emplace(original, made);
        return made;
    }

    const SceneObject* m_original;
    Ref<SceneObject> m_root;
    // One copy makes hundreds of entries, which all go together.
    std::array<std::byte, 16 * 1024> m_buffer;
    std::pmr::monotonic_buffer_resource m_memory{m_buffer.data(), m_buffer.size()};
    std::pmr::unordered_map<const Counted*, Counted*> m_copies{&m_memory};
    std::pmr::vector<std::pair<const Component*, Component*>> m_components{&m_memory};
    std::pmr::vector<Ref<Counted>> m_records{&m_memory}; ///< until the copies refer to them
};

SceneObject* Instantiate(const SceneObject* original, Transform* parent, bool keepWorld)
{
    Copying copying(original);
    copying.Enter(parent, keepWorld);
    return copying.Activate();
}

SceneObject* Instantiate(const SceneObject* original, Vector3 position, Quaternion rotation,
                         Transform* parent)
{
    Copying copying(original);
    Transform& transform = copying.Enter(parent, false);
    transform.setPosition(position);
    transform.setRotation(rotation);
    return copying.Activate();
}

Component* Instantiate(const Component* original, Transform* parent, bool keepWorld)
{
    Copying copying(original ? original->sceneObject() : nullptr);
    Ref<Component> wanted = static_cast<Component*>(copying.CopyOf(const_cast<Component*>(original)));
    copying.Enter(parent, keepWorld);
    copying.Activate();
    return wanted;
}
