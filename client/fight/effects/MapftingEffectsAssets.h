#pragma once

#include "client/assets/ObjectLoad.h"
#include "client/core/DictionaryExt.h"
#include "engine/objects/State.h"
#include "engine/rendering/renderers/LineRenderer.h"

/// Effects of fights without an owner: a flash where a blow landed, a beam between two objects, a spark that flies from one
/// to the other. They end by themselves.
class MapftingEffectsAssets : public Counted
{
    REGISTERED(MapftingEffectsAssets)

public:
    static MapftingEffectsAssets* instance();

    enum class Kind : std::int32_t
    {
        Plain = 0,
        StretchedZ = 1, ///< from `start` to `end`
        StretchedY = 2,
        Line = 3,
        Scaled = 4, ///< the smaller, the farther the two are apart
        Flight = 5
    };
    class EffecstNode : public Counted
    {
        REGISTERED(EffecstNode)

    public:
        Kind type = Kind::Plain;
        std::string path;
        std::string key;
        float disabieTime = -1; ///< in the fight's time; -1 for no end
        float startTime = 0;
        float originalL = 0; ///< between the two when it has its own size
        Ref<Transform> start, end;
        bool alphaTween = false;  ///< a line: the longer, the fainter
        Vector3 pos1{0}, pos2{0}; ///< that a flight is drawn towards
        float totalTime = 0;
        Action<> arriveFun;
        bool isDone = false;
        bool arrive = false;

        Transform* transform() const { return m_object ? m_object->transform() : nullptr; }

    private:
        friend class MapftingEffectsAssets;

        Ref<SceneObject> m_object;
        bool m_isMissing = false; ///< there is no such effect
        Ref<LineRenderer> lineRender;
        AssetManagement::ObjectLoad m_load{this};
    };

    // Each gives the key.
    std::string PlayEffct(const std::string& path, Vector3 position, Transform* parent, float disabieTime,
                          float rotationY);
    std::string PlayScaleEffct(const std::string& path, Vector3 position, Transform* start, Transform* end,
                               Transform* parent, float disabieTime, float originalL);
    /// `linkType` is one of `Kind`, as a number; `alpha` makes a line fainter the longer it is.
    std::string PlayLinkEffect(const std::string& path, Transform* start, Transform* end,
                               std::int32_t linkType, float originalL, float disabieTime, bool alpha);
    /// Flies in a curve, which chance draws up to `offs` metres aside. `arriveFun` is called unless one of the two ends before.
    std::string PlayBezierMove(const std::string& path, Transform* start, Transform* end, float offs,
                               float totalTime, Action<> arriveFun);
    /// Null while it loads.
    EffecstNode* GetEffect(const std::string& etKey) const;
    void DeleteEffect(const std::string& etKey);
    void DeleteAll();

    void HandEffect_1(EffecstNode& node) const;
    void HandEffect_2(EffecstNode& node) const;
    void HandEffect_3(EffecstNode& node) const;
    void HandBezierMove(EffecstNode& node) const;

private:
    std::string LoadEffect(Ref<EffecstNode> node, const std::string& path, Vector3 position,
                           Transform* parent, float disabieTime, float rotationY = 0);
    void Update();
    void Step(EffecstNode& node) const;
    static void DisposeOne(EffecstNode& node);

    DictionaryExt<std::string, Ref<EffecstNode>> totaoEfts;
    std::int32_t id = 0;
    std::int32_t frame_num = 0;
};

ENUMERATION(MapftingEffectsAssets::Kind)
