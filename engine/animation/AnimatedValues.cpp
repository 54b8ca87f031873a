#include "engine/animation/AnimatedValues.h"

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/Walk.h"

namespace
{
Vector4 ToVector(Quaternion q)
{
    return {q.x, q.y, q.z, q.w};
}

Quaternion ToRotation(Vector4 v)
{
    const float square = glm::dot(v, v);
    if (square <= 1e-12f)
        return c_identity;
    if (std::abs(square - 1) > 1e-6f) // most come here twice
        v *= 1 / std::sqrt(square);
    return {v.w, v.x, v.y, v.z};
}

/// A number, a flag or the parts of a vector.
Vector4 Numbers(const Type& type, const void* from)
{
    Vector4 numbers{0};
    switch (type.kind)
    {
    case Kind::Float:
        numbers.x = *static_cast<const float*>(from);
        break;
    case Kind::Double:
        numbers.x = static_cast<float>(*static_cast<const double*>(from));
        break;
    case Kind::Vector:
        std::memcpy(&numbers, from, std::min<std::size_t>(type.size, sizeof numbers));
        break;
    default:
        numbers.x = static_cast<float>(LoadInteger(type, from));
    }
    return numbers;
}

bool HasNumbers(const Type& type)
{
    return (type.kind >= Kind::Bool && type.kind <= Kind::Double) || type.kind == Kind::Enum ||
           (type.kind == Kind::Vector && type.size <= sizeof(Vector4));
}

/// Hands the property's present value to the function.
template <class F>
auto WithValue(Counted& target, const Property& property, F&& use)
{
    if (property.isField())
        return use(property.At(SelfOf(target)));
    ArgumentBuffer store;
    void* value = store.Make(*property.type, false);
    property.get(SelfOf(target), value);
    store.MarkConstructed(value);
    return use(value);
}

/// Lets the function fill in a new value, then sets it.
template <class F>
void SetValue(Counted& target, const Property& property, F&& fill)
{
    if (property.isField())
        return fill(*property.type, property.At(SelfOf(target)));
    ArgumentBuffer store;
    void* value = store.Make(*property.written);
    fill(*property.written, value);
    property.set(SelfOf(target), value);
}

/// Content may set a field that has a property of the same name; only that one tells its object of a change.
const Property* FindAnimated(const Class& kind, std::string_view name)
{
    for (const Class* at = &kind; at; at = at->base())
        for (const Property& property : at->properties())
            if (property.name == name && !property.isField() && property.get && property.set)
                return &property;
    const Property* field = kind.FindProperty(name);
    return field && field->isField() ? field : nullptr;
}

/// "localPosition.x" is part 0 of "localPosition"; a name without a part is part 0 too.
int PartOf(const Property* property, std::string_view part)
{
    if (part.empty())
        return 0;
    if (property && property->type->kind == Kind::Vector)
    {
        const Property* field = property->type->classRecord().FindProperty(part);
        return field && field->offset >= 0 ? field->offset / static_cast<int>(sizeof(float)) : -1;
    }
    std::size_t index = std::string_view("xyzw").find(part);
    return index == std::string_view::npos ? -1 : static_cast<int>(index);
}
} // namespace

int AnimatedValues::FindValue(Counted& target, Kind kind, const Property* property)
{
    // Clips name their values in much the same order, so that the next one is most often the one after.
    for (std::size_t i = 0, count = m_values.size(); i < count; ++i)
    {
        std::size_t at = (m_lastFound + i) % count;
        Value& value = m_values[at];
        if (value.kind == kind && value.property == property && value.target == &target)
        {
            value.isBound = true;
            m_lastFound = at;
            return static_cast<int>(at);
        }
    }
    Value value;
    value.target = &target;
    value.kind = kind;
    value.property = property;
    if (kind == Kind::Reference)
        value.restReference = ReadReference(value);
    else
        value.rest = Read(value);
    m_values.push_back(std::move(value));
    m_lastFound = m_values.size() - 1;
    return static_cast<int>(m_lastFound);
}

void AnimatedValues::Bind(Binding& binding, AnimationClip* clip, const Transform& root)
{
    if (binding.m_clip == clip && (!clip || binding.m_version == clip->version()))
        return;
    binding.m_clip = clip;
    binding.m_channels.clear();
    if (!clip)
        return;
    binding.m_version = clip->version();

    static const std::pair<std::string_view, Kind> c_places[] = {{"localPosition", Kind::Position},
                                                                 {"localRotation", Kind::Rotation},
                                                                 {"localEulerAngles", Kind::Rotation},
                                                                 {"localScale", Kind::Scale}};
    const std::string* path = nullptr;
    Transform* below = nullptr;
    for (std::size_t i = 0; i < clip->curves.size(); ++i)
    {
        const ClipCurve& curve = clip->curves[i];
        if (!path || *path != curve.path)
        {
            path = &curve.path;
            below = root.Find(curve.path);
        }
        if (!below)
            continue;

        std::string_view name = curve.property, part;
        if (std::size_t dot = name.find('.'); dot != std::string_view::npos)
        {
            part = name.substr(dot + 1);
            name = name.substr(0, dot);
        }
        Counted* target = below;
        const Property* property = nullptr;
        Kind kind = Kind::Active;
        if (curve.target.empty())
        {
            auto place = std::find_if(std::begin(c_places), std::end(c_places),
                                      [&](const auto& one) { return one.first == name; });
            if (place != std::end(c_places))
                kind = place->second;
            else if (name != "active")
                continue;
        }
        else
        {
            target = below->sceneObject()->GetComponent(curve.target);
            property = target ? FindAnimated(target->classRecord(), name) : nullptr;
            if (!property || property->isStatic)
                continue;
            bool isReference =
                property->type->kind == ::Kind::Reference || property->type->kind == ::Kind::Pointer;
            if (isReference ? curve.references.empty() : !HasNumbers(*property->type))
                continue;
            kind = isReference ? Kind::Reference : Kind::Field;
        }
        int index = PartOf(property, part);
        if (index < 0 || (kind == Kind::Reference ? index > 0 : curve.curve.keys.empty()))
            continue;

        int value = FindValue(*target, kind, property);
        bool isEuler = name == "localEulerAngles" && kind == Kind::Rotation;
        auto& channels = binding.m_channels;
        auto channel = std::find_if(channels.rbegin(), channels.rend(),
                                    [&](const auto& one) { return one.value == value; });
        if (channel == channels.rend())
        {
            channels.push_back({value, {-1, -1, -1, -1}, isEuler});
            channel = channels.rbegin();
        }
        channel->curves[index] = static_cast<int>(i);
    }
}

void AnimatedValues::Unbind()
{
    std::erase_if(m_values, [](const Value& value) { return !value.target; });
    for (Value& value : m_values)
        value.isBound = false;
}

void AnimatedValues::Begin(bool withBones)
{
    m_withBones = withBones;
    for (Value& value : m_values)
    {
        if (isLeftOut(value))
            continue;
        value.blended = value.rest;
        value.weight = 0;
        if (value.kind == Kind::Reference)
        {
            value.reference = value.restReference;
            value.referenceWeight = 0;
        }
    }
}

Vector4 AnimatedValues::Sample(const Binding::Channel& channel, const std::vector<ClipCurve>& curves,
                               const Value& value, float seconds)
{
    Vector4 sample = value.rest;
    if (channel.isEuler)
        sample = Vector4(ToEuler(ToRotation(value.rest)), 0);
    for (int part = 0; part < 4; ++part)
        if (channel.curves[part] >= 0)
            sample[part] = curves[channel.curves[part]].curve.Evaluate(seconds);
    return channel.isEuler ? ToVector(FromEuler(Vector3(sample))) : sample;
}

/// Hands each value that the clip animates to the function, with what the clip has for it. Of references, which can't be
/// blended, the one with the most weight counts.
template <class F>
void AnimatedValues::Play(const Binding& binding, float seconds, float weight, F&& take)
{
    const std::vector<ClipCurve>& curves = binding.m_clip->curves;
    for (const Binding::Channel& channel : binding.m_channels)
    {
        Value& value = m_values[channel.value];
        if (isLeftOut(value))
            continue;
        if (value.kind != Kind::Reference)
        {
            take(value, Sample(channel, curves, value, seconds));
            continue;
        }
        if (weight < value.referenceWeight)
            continue;
        const auto& keys = curves[channel.curves[0]].references;
        auto next = std::upper_bound(keys.begin(), keys.end(), seconds,
                                     [](float at, const ReferenceKey& key) { return at < key.time; });
        value.reference = (next == keys.begin() ? next : next - 1)->value;
        value.referenceWeight = weight;
    }
}

void AnimatedValues::Add(const Binding& binding, float seconds, float weight)
{
    if (weight <= 0 || !binding.m_clip)
        return;
    Play(binding, seconds, weight,
         [weight](Value& value, Vector4 sample)
         {
             if (value.weight == 0)
                 value.layer = Vector4(0);
             else if (value.kind == Kind::Rotation && glm::dot(value.layer, sample) < 0)
                 sample = -sample; // the short way round
             value.layer += sample * weight;
             value.weight += weight;
         });
}

void AnimatedValues::Put(const Binding& binding, float seconds)
{
    if (binding.m_clip)
        Play(binding, seconds, 1, [](Value& value, Vector4 sample) { value.blended = sample; });
}

Vector4 AnimatedValues::Mix(Kind kind, Vector4 from, Vector4 to, float t)
{
    if (kind == Kind::Rotation)
    {
        to = ToVector(ToRotation(to));
        if (glm::dot(from, to) < 0)
            to = -to;
    }
    return t >= 1 ? to : from + (to - from) * t;
}

void AnimatedValues::EndLayer(float weight)
{
    for (Value& value : m_values)
    {
        if (value.weight <= 0)
            continue;
        value.blended =
            Mix(value.kind, value.blended, value.layer / value.weight, std::min(value.weight, 1.0f) * weight);
        value.weight = 0;
    }
}

Vector4 AnimatedValues::Read(const Value& value)
{
    auto transform = [&]() -> const Transform& { return static_cast<const Transform&>(*value.target); };
    switch (value.kind)
    {
    case Kind::Position:
        return Vector4(transform().localPosition(), 0);
    case Kind::Rotation:
        return ToVector(transform().localRotation());
    case Kind::Scale:
        return Vector4(transform().localScale(), 0);
    case Kind::Active:
        return Vector4(ActiveOverride::Beneath(*transform().sceneObject()), 0, 0, 0);
    default:
        return WithValue(*value.target, *value.property,
                         [&](const void* from) { return Numbers(*value.property->type, from); });
    }
}

void AnimatedValues::Write(const Value& value, Vector4 to)
{
    auto transform = [&]() -> Transform& { return static_cast<Transform&>(*value.target); };
    if (value.kind == Kind::Rotation)
        to = ToVector(ToRotation(to));
    else if (value.kind == Kind::Active)
        to = Vector4(to.x >= 0.5f, 0, 0, 0);
    if (Read(value) == to)
        return;
    switch (value.kind)
    {
    case Kind::Position:
        return transform().setLocalPosition(Vector3(to));
    case Kind::Rotation:
        return transform().setLocalRotation(Quaternion(to.w, to.x, to.y, to.z));
    case Kind::Scale:
        return transform().setLocalScale(Vector3(to));
    case Kind::Active:
        return transform().sceneObject()->SetActive(to.x > 0);
    default:
        SetValue(*value.target, *value.property,
                 [&](const Type& type, void* at)
                 {
                     if (type.kind == ::Kind::Vector)
                         std::memcpy(at, &to, std::min<std::size_t>(type.size, sizeof to));
                     else if (type.kind == ::Kind::Bool)
                         *static_cast<bool*>(at) = to.x >= 0.5f;
                     else
                         Convert(static_cast<double>(to.x), type, at);
                 });
    }
}

Ref<Counted> AnimatedValues::ReadReference(const Value& value)
{
    bool isPointer = value.property->type->kind == ::Kind::Pointer;
    return WithValue(*value.target, *value.property,
                     [&](const void* from)
                     {
                         return isPointer ? Ref<Counted>(*static_cast<Counted* const*>(from))
                                          : *static_cast<const Ref<Counted>*>(from);
                     });
}

void AnimatedValues::WriteReference(const Value& value)
{
    if (ReadReference(value) == value.reference ||
        (value.reference && !value.reference->classRecord().Is(value.property->type->classRecord())))
        return;
    SetValue(*value.target, *value.property,
             [&](const Type& type, void* at)
             {
                 if (type.kind == ::Kind::Pointer)
                     *static_cast<Counted**>(at) = value.reference;
                 else
                     *static_cast<Ref<Counted>*>(at) = value.reference;
             });
}

// Switching an object on or off runs callbacks of others, which may bind anew: no reference into the list outlives
// a write.
void AnimatedValues::Write()
{
    for (std::size_t i = 0; i < m_values.size(); ++i)
    {
        if (!m_values[i].target)
            continue;
        if (m_values[i].kind < Kind::Active && m_values[i].isBound)
        {
            if (!m_withBones)
                continue;
            Write(m_values[i], m_values[i].blended);
            continue;
        }
        const Value value = m_values[i];
        if (!value.isBound)
            m_values[i].target = nullptr;
        if (value.kind == Kind::Reference)
            WriteReference(value);
        else
            Write(value, value.blended);
    }
}

void AnimatedValues::WriteOver()
{
    for (std::size_t i = 0; i < m_values.size(); ++i)
    {
        const Value value = m_values[i];
        if (!value.target)
            continue;
        if (value.kind == Kind::Reference && value.referenceWeight > 0)
            WriteReference(value);
        if (value.weight <= 0)
            continue;
        // Blended over its own last result, a fade would run ahead of its weight.
        if (Vector4 present = Read(value); present != value.written)
            m_values[i].under = present;
        Write(value,
              Mix(value.kind, m_values[i].under, value.layer / value.weight, std::min(value.weight, 1.0f)));
        if (value.target)
            m_values[i].written = Read(value);
    }
}

void AnimatedValues::WriteRest()
{
    Begin();
    Write();
}

void AnimatedValues::SavePose(Pose& pose) const
{
    pose.clear();
    for (const Value& value : m_values)
        pose.push_back(value.blended);
}

void AnimatedValues::SetPose(const Pose& from, const Pose& to, float t)
{
    for (std::size_t i = 0; i < std::min({m_values.size(), from.size(), to.size()}); ++i)
        m_values[i].blended = Mix(m_values[i].kind, from[i], to[i], t);
}
