#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

/// The values below one object that clips animate. They are found once, blended from any number of clips, and
/// written together.
class AnimatedValues
{
public:
    /// A clip's curves with the values that they move.
    class Binding
    {
    public:
        AnimationClip* clip() const { return m_clip; }

    private:
        friend class AnimatedValues;

        /// The curves that give one value, by its parts; -1 for parts that rest.
        struct Channel
        {
            int value = 0;
            std::array<int, 4> curves{-1, -1, -1, -1};
            bool isEuler = false;
        };

        Ref<AnimationClip> m_clip;
        int m_version = -1;
        std::vector<Channel> m_channels;
    };

    /// Finds what the clip moves. Costs nothing while the clip stays the same. Missing objects and fields are
    /// skipped.
    void Bind(Binding& binding, AnimationClip* clip, const Transform& root);
    /// All bindings were dropped. What no clip binds again is written once more, at rest, and then left alone.
    void Unbind();

    /// Everything back at rest; nothing is written yet. Without the bones, these keep their pose until the next one.
    void Begin(bool withBones = true);
    void Add(const Binding& binding, float seconds, float weight);
    /// Lays what was added since the last layer over those before.
    void EndLayer(float weight = 1);
    void Write();
    /// In place of `EndLayer` and `Write`: blends what was added over what others wrote last, and touches no
    /// other values. May be repeated.
    void WriteOver();
    void WriteRest();

    /// What `Write` writes, but for references.
    using Pose = std::vector<Vector4>;
    void SavePose(Pose& pose) const;
    void SetPose(const Pose& from, const Pose& to, float t);

private:
    enum class Kind : std::uint8_t
    {
        Position,
        Rotation,
        Scale,
        Active,
        Field,
        Reference
    };

    struct Value
    {
        Ref<Counted> target;
        const Property* property = nullptr; ///< of a field or reference
        Kind kind = Kind::Position;
        bool isBound = true;
        Vector4 rest{0}, blended{0}, layer{0};
        float weight = 0; ///< in the layer
        Ref<Counted> restReference, reference;
        float referenceWeight = 0;
        Vector4 under{0}, written{NAN}; ///< what `WriteOver` last found there, and what it made of it
    };

    int FindValue(Counted& target, Kind kind, const Property* property);
    static Vector4 Read(const Value& value);
    static void Write(const Value& value, Vector4 to);
    static Ref<Counted> ReadReference(const Value& value);
    static void WriteReference(const Value& value);
    static Vector4 Mix(Kind kind, Vector4 from, Vector4 to, float t);

    bool isLeftOut(const Value& value) const { return !m_withBones && value.kind < Kind::Active; }

    std::vector<Value> m_values;
    bool m_withBones = true;
    std::size_t m_lastFound = 0;
};
