/*
 * Plays effects that callers know by a string key and drives them all from one shared frame event.
 * The Play methods fill in a node and pass it to LoadEffect, which lists it in totaoEfts, adds the
 * frame event if there is none and starts the load. Update first deletes nodes that have arrived,
 * run out of time or lost an object, then moves, stretches or scales the rest according to their
 * kind. DeleteEffect takes a node off the list and gives its copy back to the pool; once the list
 * is empty, Update removes the frame event.
 */
#include "client/fight/effects/MapftingEffectsAssets.h"

#include "client/assets/GopManager.h"
#include "client/core/EngineExtension.h"
#include "client/core/QualityManager.h"
#include "client/fight/effects/BezierUtil.h"
#include "client/fight/effects/ETQualityAgent.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight::Util;
using AssetManagement::ObjectLoad;
using VIrad::Mapfting::MapFtingPro;

static State<Ref<MapftingEffectsAssets>> s_instance;

REGISTER_ENUM(MapftingEffectsAssets::Kind)
{
    using Kind = MapftingEffectsAssets::Kind;
    c.Value("Plain", Kind::Plain);
    c.Value("StretchedZ", Kind::StretchedZ);
    c.Value("StretchedY", Kind::StretchedY);
    c.Value("Line", Kind::Line);
    c.Value("Scaled", Kind::Scaled);
    c.Value("Flight", Kind::Flight);
}

REGISTER(MapftingEffectsAssets::EffecstNode, Counted)
{
    using N = MapftingEffectsAssets::EffecstNode;
    c.Property<[](N& node) { return static_cast<std::int32_t>(node.type); }>("type");
    c.Field<&N::path>("path", Marks::Read);
    c.Field<&N::key>("key", Marks::Read);
    c.Field<&N::disabieTime>("disabieTime");
    c.Field<&N::startTime>("startTime");
    c.Field<&N::originalL>("originalL");
    c.Field<&N::start>("start");
    c.Field<&N::end>("end");
    c.Field<&N::alphaTween>("alphaTween");
    c.Field<&N::pos1>("pos1");
    c.Field<&N::pos2>("pos2");
    c.Field<&N::totalTime>("totalTime");
    c.Callback<&N::arriveFun>("arriveFun");
    c.Field<&N::isDone>("isDone", Marks::Read);
    c.Field<&N::arrive>("arrive");
    c.Property<&N::transform>("transform");
}

REGISTER(MapftingEffectsAssets, Counted)
{
    using M = MapftingEffectsAssets;
    c.Property<&M::instance>("instance");
    // The defaults fill the last parameters: with only a path and a position, there is no parent,
    // a time of 5 and no rotation.
    c.Operation<&M::PlayEffct>("PlayEffct", {nullptr, 5.0, 0.0});
    c.Operation<&M::PlayScaleEffct>("PlayScaleEffct", {nullptr, 5.0, 5.0});
    c.Operation<&M::PlayLinkEffect>("PlayLinkEffect", {std::int64_t(1), 5.0, 5.0, false});
    c.Operation<&M::PlayBezierMove>("PlayBezierMove", {nullptr});
    c.Operation<&M::GetEffect>("GetEffect");
    c.Operation<&M::DeleteEffect>("DeleteEffect");
    c.Operation<&M::DeleteAll>("DeleteAll");
    c.Operation<&M::HandEffect_1>("HandEffect_1");
    c.Operation<&M::HandEffect_2>("HandEffect_2");
    c.Operation<&M::HandEffect_3>("HandEffect_3");
    c.Operation<&M::HandBezierMove>("HandBezierMove");
}

MapftingEffectsAssets* MapftingEffectsAssets::instance()
{
    if (!s_instance)
        s_instance = New<MapftingEffectsAssets>();
    return s_instance;
}

// Playback

std::string MapftingEffectsAssets::LoadEffect(Ref<EffecstNode> node, const std::string& path,
                                              Vector3 position, Transform* parent, float disabieTime,
                                              float rotationY)
{
    if (!parent)
        parent = MapFtingPro::instance()->effectParent();
    node->path = path;
    // The counter keeps keys apart when one path is played twice, for example "hit_7" and "hit_8".
    node->key = path + "_" + std::to_string(++id);
    // Counted from the request, not from the end of the load: asked for at 12 with a time of 5, it
    // ends after 17 however long loading took. With -1 no end is set here.
    if (disabieTime != -1)
        node->disabieTime = static_cast<float>(FtTime::time) + disabieTime;
    totaoEfts.Add(node->key, node);
    if (frame_num == 0)
        frame_num = FightFrameUtil.AddEvent([self = Ref(this)](float, float) { self->Update(); }, false);
    // The callback holds the node by a bare pointer, because the node owns the load and a strong
    // reference would make it keep itself alive. DisposeOne drops the load before the node is let
    // go.
    node->m_load.Start({.name = path, .pool = GopManager::Effect, .parent = parent, .atOnce = true},
                       [node = node.get(), position, rotationY, parent](SceneObject* effect)
                       {
                           node->isDone = true;
                           // A failed load is done as well. This mark keeps Update from taking the
                           // absent object for one that was destroyed.
                           node->m_isMissing = !effect;
                           // A flight is timed from here, so loading does not use up part of it.
                           node->startTime = static_cast<float>(FtTime::time);
                           if (!effect)
                               return;
                           node->m_object = effect;
                           MapFtingPro::Place(effect, parent);
                           // A position that is not finite is ignored, and the effect stays where
                           // Place put it.
                           if (IsFinite(position))
                               effect->transform()->setLocalPosition(position);
                           effect->transform()->setLocalRotation(AngleAxis(rotationY, c_up));
                           effect->SetActive(true);
                           EngineExtension::SetLayer(*effect->transform(), "FightEffect", true);
                           VIrad::Fight::ETQualityAgent::Show(*effect, 0, QualityManager::currentLevelInt());
                       });
    return node->key;
}

std::string MapftingEffectsAssets::PlayEffct(const std::string& path, Vector3 position, Transform* parent,
                                             float disabieTime, float rotationY)
{
    return LoadEffect(New<EffecstNode>(), path, position, parent, disabieTime, rotationY);
}

std::string MapftingEffectsAssets::PlayScaleEffct(const std::string& path, Vector3 position, Transform* start,
                                                  Transform* end, Transform* parent, float disabieTime,
                                                  float originalL)
{
    const Ref<EffecstNode> node = New<EffecstNode>();
    node->type = Kind::Scaled;
    node->start = start;
    node->end = end;
    node->originalL = originalL;
    return LoadEffect(node, path, position, parent, disabieTime);
}

std::string MapftingEffectsAssets::PlayLinkEffect(const std::string& path, Transform* start, Transform* end,
                                                  std::int32_t linkType, float originalL, float disabieTime,
                                                  bool alpha)
{
    const Ref<EffecstNode> node = New<EffecstNode>();
    // The number is taken as it is. One without a case in Step is never moved, but a kind other
    // than Plain still ends when its start or end object is gone.
    node->type = static_cast<Kind>(linkType);
    node->start = start;
    node->end = end;
    node->originalL = originalL;
    node->alphaTween = alpha;
    return LoadEffect(node, path, c_zero, nullptr, disabieTime);
}

std::string MapftingEffectsAssets::PlayBezierMove(const std::string& path, Transform* start, Transform* end,
                                                  float offs, float totalTime, Action<> arriveFun)
{
    const Ref<EffecstNode> node = New<EffecstNode>();
    const auto around = [&](const Transform* place)
    {
        // Each axis is drawn separately. With offs 2 and a place at (10, 0, 0), x lies from 8 to
        // 12, y and z from -2 to 2. With offs 0 the control point is the place itself.
        const auto any = [&] { return Random::Range(-offs, offs); };
        return (place ? place->position() : c_zero) + Vector3(any(), any(), any());
    };
    node->type = Kind::Flight;
    node->start = start;
    node->end = end;
    // Both control points are fixed now, while the ends of the curve are read again at each step.
    node->pos1 = around(start);
    node->pos2 = around(end);
    node->totalTime = totalTime;
    node->arriveFun = std::move(arriveFun);
    // A flight has no end time and is over when it arrives. If either end is missing, Update
    // deletes it after loading and arriveFun is not raised.
    return LoadEffect(node, path, start ? start->position() : c_zero, nullptr, -1);
}

// Look-up and end of effects

MapftingEffectsAssets::EffecstNode* MapftingEffectsAssets::GetEffect(const std::string& etKey) const
{
    const Ref<EffecstNode>* found = totaoEfts.TryGet(etKey);
    // Null while the effect still loads. After a failed load the node is returned, but it has no
    // object.
    return found && (*found)->isDone ? found->get() : nullptr;
}

void MapftingEffectsAssets::DisposeOne(EffecstNode& node)
{
    // Dropped first, so that a late copy is not put into a node that has already been given up.
    node.m_load.Drop();
    if (node.m_object)
        ObjectLoad::GiveBack(node.m_object, GopManager::Effect, node.path);
    node.m_object = nullptr;
    node.start = node.end = nullptr;
}

void MapftingEffectsAssets::DeleteEffect(const std::string& etKey)
{
    const Ref<EffecstNode>* found = totaoEfts.TryGet(etKey);
    if (!found)
        return;
    // Keeps the node alive after Remove, which invalidates what was found. The key passed in may
    // be the node's own, as it is in Update, and lives on with it.
    const Ref<EffecstNode> node = *found;
    totaoEfts.Remove(node->key);
    DisposeOne(*node);
}

void MapftingEffectsAssets::DeleteAll()
{
    // Goes through a copy of the keys, because each deletion shortens the list.
    for (const std::string& key : std::vector(totaoEfts.mList))
        DeleteEffect(key);
}

// Frame update

void MapftingEffectsAssets::Step(EffecstNode& node) const
{
    switch (node.type)
    {
    case Kind::StretchedZ:
    case Kind::StretchedY:
        return HandEffect_1(node);
    case Kind::Line:
        return HandEffect_2(node);
    case Kind::Scaled:
        return HandEffect_3(node);
    case Kind::Flight:
        return HandBezierMove(node);
    default:
        return;
    }
}

void MapftingEffectsAssets::Update()
{
    // Runs backwards, so a deletion does not make it skip an entry that is still to be checked. If
    // the list shrinks by more than one, the index is pulled back: at 5 with 3 left, the next is
    // 2.
    for (std::size_t i = totaoEfts.size(); i-- > 0; i = std::min(i, totaoEfts.size()))
    {
        const EffecstNode& node = *totaoEfts[totaoEfts.mList[i]];
        const bool isOver = node.disabieTime != -1 && node.disabieTime < FtTime::time;
        // The effect's object, its parent or an object that it is tied to was destroyed.
        const bool isLost = (!node.m_object && !node.m_isMissing && !node.m_load.isLoading()) ||
                            (node.isDone && node.type != Kind::Plain && (!node.start || !node.end));
        // A flight that arrived in the last update is deleted here, so its node can still be
        // looked up in between. A failed load alone is no reason to delete.
        if (node.arrive || isOver || isLost)
            DeleteEffect(node.key);
    }
    // Listeners may end several, and begin others, which wait for the next frame.
    for (std::size_t i = 0, count = totaoEfts.size(); i < std::min(count, totaoEfts.size()); ++i)
        Step(*Ref(totaoEfts[totaoEfts.mList[i]]));
    // The number goes back to 0, which tells the next LoadEffect to add the event again.
    if (totaoEfts.empty())
        FightFrameUtil.Remove(std::exchange(frame_num, 0));
}

/// Distance between the two ends.
static float Distance(const MapftingEffectsAssets::EffecstNode& node)
{
    return glm::distance(node.start->position(), node.end->position());
}

void MapftingEffectsAssets::HandEffect_1(EffecstNode& node) const
{
    if (!node.transform() || !node.start || !node.end)
        return;
    // originalL is the length at scale 1: with 5 and a distance of 10 the stretch is 2. Without a
    // positive length the scale stays 1, which avoids a division by zero.
    const float stretch = node.originalL > 0 ? Distance(node) / node.originalL : 1;
    node.transform()->setPosition(node.start->position());
    // Follows the move, because the direction depends on where the effect stands.
    node.transform()->LookAt(node.end->position());
    node.transform()->setLocalScale(node.type == Kind::StretchedY ? Vector3(1, stretch, 1)
                                                                  : Vector3(1, 1, stretch));
}

/// The whole at `originalL` and nearer.
static float ShareOf(const MapftingEffectsAssets::EffecstNode& node)
{
    const float distance = Distance(node);
    // With originalL 5, a distance of 20 gives 0.25, and a distance of 4 gives 1.25, held at 1.
    // Ends at the same place also give 1.
    return distance > 0 ? Clamp01(node.originalL / distance) : 1;
}

void MapftingEffectsAssets::HandEffect_2(EffecstNode& node) const
{
    if (!node.transform() || !node.start || !node.end)
        return;
    // Looked up once and kept in the node. An object without a line gets one below.
    if (!node.lineRender)
        node.lineRender = node.m_object->GetComponentInChildren<LineRenderer>();
    if (!node.lineRender)
        node.lineRender = node.m_object->AddComponent<LineRenderer>();
    // The line turns white, and more transparent the further its length exceeds originalL.
    if (node.alphaTween && node.lineRender->alphaKeyCount > 0)
        node.lineRender->startColor = node.lineRender->endColor = {1, 1, 1, ShareOf(node)};
    node.lineRender->SetPositions({node.start->position(), node.end->position()});
}

void MapftingEffectsAssets::HandEffect_3(EffecstNode& node) const
{
    // The scale never exceeds 1: the effect shrinks as its ends move apart beyond originalL.
    if (node.transform() && node.start && node.end)
        node.transform()->setLocalScale(Vector3(ShareOf(node)));
}

void MapftingEffectsAssets::HandBezierMove(EffecstNode& node) const
{
    // One that cannot be shown arrives all the same: a blow may wait for it.
    if (!node.isDone || !node.start || !node.end)
        return;
    const float elapsed = static_cast<float>(FtTime::time) - node.startTime;
    const Vector3 place = BezierUtil::Bezier(
        elapsed, node.totalTime, {node.start->position(), node.pos1, node.pos2, node.end->position()});
    // A place that is not finite skips the move but not the arrival below.
    if (node.transform() && IsFinite(place))
        node.transform()->setPosition(place);
    if (elapsed <= node.totalTime)
        return;
    node.arrive = true;
    // Taken out of the node before it is raised, so it is raised only once, and it outlives the
    // node if the listener deletes the effect.
    const Action<> arrived = std::exchange(node.arriveFun, {});
    arrived.Raise();
}
