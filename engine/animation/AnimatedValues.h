#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

/// Values of an object and its descendants that clips animate. They are looked up once, blended from any
/// number of clips, and written together.
class AnimatedValues
{
public:
    /// Curves of a clip with the values that they animate.
    class Binding
    {
    public:
        AnimationClip* clip() const { return m_clip; }

    private:
        friend class AnimatedValues;

        /// Curves of one value, by component; -1 for components without a curve.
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

    /// Looks up the values that the clip animates. Free while the clip stays the same. Missing objects and
    /// fields are skipped.
    void Bind(Binding& binding, AnimationClip* clip, const Transform& root);
    /// Drops all bindings. Values that no clip binds again are reset once, and then left alone.
    void Unbind();

    /// Resets all values to their rest state, without writing them; the bones only on request.
    void Begin(bool withBones = true);
    void Add(const Binding& binding, float seconds, float weight);
    /// The same as `Add` and `EndLayer` with all weight on one clip, which is what most characters play.
    void Put(const Binding& binding, float seconds);
    /// Blends the values added since the last layer over the layers before.
    void EndLayer(float weight = 1);
    void Write();
    /// In place of `EndLayer` and `Write`: blends the added values over what other code wrote last, and
    /// touches no other values. May be repeated.
    void WriteOver();
    void WriteRest();

    /// Values as `Write` writes them, without references.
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
        const Property* property = nullptr; ///< for fields and references
        Kind kind = Kind::Position;
        bool isBound = true;
        Vector4 rest{0}, blended{0}, layer{0};
        float weight = 0; ///< in the current layer
        Ref<Counted> restReference, reference;
        float referenceWeight = 0;
        Vector4 under{0}, written{NAN}; ///< value that `WriteOver` last found, and the one it wrote
    };

    static Vector4 Sample(const Binding::Channel& channel, const std::vector<ClipCurve>& curves,
                          const Value& value, float seconds);
    template <class F>
    void Play(const Binding& binding, float seconds, float weight, F&& take);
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
