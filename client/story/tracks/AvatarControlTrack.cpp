/*
 * Dresses a story character when the timeline's graph is built, and keeps the objects made for it
 * so that a later build can use them again. CreatePlayable finds the root and the anchors, Make
 * turns a part's templates into instances, and the behaviour gets the result. State is kept per
 * player in m_showings, while m_behaviour belongs to the last build, whichever player that was.
 * RepalceParts alters the records that the next build reads; ChangePart works on the character as
 * it stands.
 */
#include "client/story/tracks/AvatarControlTrack.h"

#include "client/story/actors/XStoryAvatarBodyPart.h"
#include "client/story/tracks/CustomPrefabControlPlayable.h"
#include "engine/objects/Register.h"

using Info = AvatarControlBehaviour::AvatarPartInfo;
using PartType = AvatarControlBehaviour::AvatarPartType;

REGISTER(AvatarControlClip, ClipAsset)
{
    using C = AvatarControlClip;
    c.Field<&C::parent>("parent");
    c.Field<&C::parentPath>("parentPath");
    c.Field<&C::postPlayback>("postPlayback");
    c.Field<&C::parts>("parts");
    c.Unused({"template", "autoResolver"});
    c.Property<&C::m_control>("m_control");
    c.Operation<&C::ChangePart>("ChangePart");
    c.Operation<Overload<const AvatarControlClip::AvatarPartInfo&>(&C::RepalceParts)>("RepalceParts");
    c.Operation<&C::ContainPartType>("ContainPartType");
    c.Operation<&C::GetPrefab>("GetPrefab");
    c.Operation<&C::AddHeadLock>("AddHeadLock");
    c.Operation<&C::ClearPart>("ClearPart");
    c.Operation<[](C&, const SceneObject* object) { return C::copyPath(object); }>("copyPath");
}

REGISTER(AvatarControlTrack, Track) {}

// Searches the clip's own parts, not a player's replaced ones; of two with the same type the first
// counts.
Info* AvatarControlClip::FindPart(AvatarPartType type) const
{
    const auto at =
        std::ranges::find_if(parts, [type](const auto& part) { return part && part->ptype == type; });
    return at == parts.end() ? nullptr : at->get();
}

SceneObject* AvatarControlClip::FindRoot(const TimelinePlayer& player) const
{
    // A path that leads nowhere gives null; the reference is then not tried.
    if (!parentPath.empty())
    {
        const Transform* found = player.transform()->Find(parentPath);
        return found ? found->sceneObject() : nullptr;
    }
    Object* found = parent.Resolve(player);
    if (const auto* component = dynamic_cast<const Component*>(found))
        return component->sceneObject();
    return dynamic_cast<SceneObject*>(found);
}

AvatarControlClip::Showing& AvatarControlClip::ShowingOf(TimelinePlayer* player)
{
    // Entries whose key has a handle but tests false are dropped. The null key has no handle and
    // stays, since it carries the parts requested before the first build.
    std::erase_if(m_showings, [](const auto& showing) { return showing.first.handle() && !showing.first; });
    const auto known = m_showings.find(player);
    if (known != m_showings.end())
        return known->second;
    // The first new player takes over the entry of the null key. It is extracted, so the next new
    // player starts with an empty one.
    auto early = m_showings.extract(Ref<TimelinePlayer>());
    return m_showings[player] = early.empty() ? Showing() : std::move(early.mapped());
}

XStoryAvatarNew* AvatarControlClip::AvatarOf(TimelinePlayer* player) const
{
    const auto showing = m_showings.find(player);
    return showing != m_showings.end() && showing->second.behaviour ? showing->second.behaviour->Avatar()
                                                                    : nullptr;
}

void AvatarControlClip::FindAnchors(AvatarControlBehaviour::Anchors& anchors, const Transform& root)
{
    struct Anchor
    {
        PartType type;
        const char* name;
        const char* nameAgain; ///< once it was not there
    };
    static constexpr Anchor c_anchors[] = {{PartType::Mount, "Mount", "Mount"},
                                           {PartType::RWeapon, "RWeapon", "RWeapon"},
                                           {PartType::LWeapon, "LWeapon", "LWeapon"},
                                           {PartType::Wing, "Wing", "Wings"}};
    for (const Anchor& anchor : c_anchors)
    {
        // The map outlives the build, so a type that was tried before is not new. A missing wing
        // is sought as "Wing" in the first build and as "Wings" in later ones.
        const auto [at, isNew] = anchors.try_emplace(anchor.type);
        if (!at->second)
            at->second = root.Find(isNew ? anchor.name : anchor.nameAgain);
    }
}

/// The one that was made before. What is no template is such a one itself.
Ref<SceneObject> AvatarControlClip::Instance(Wardrobe& wardrobe, SceneObject* source, Transform* anchor,
                                             Graph& graph, PostPlayback after)
{
    if (!source)
        return nullptr;
    Ref<SceneObject> instance = source;
    if (source->isTemplate())
    {
        Ref<SceneObject>& known = wardrobe[source->name()];
        if (!known)
        {
            auto* made = CustomPrefabControlPlayable::Create(graph, source, anchor)
                             ->Behaviour<CustomPrefabControlPlayable>();
            // Only Inactive lets the node destroy the instance at its end. An instance that is
            // already known keeps the setting it was made with, whatever is passed now.
            made->postPlayback = after;
            known = made->prefabInstance();
        }
        instance = known;
    }
    if (instance->transform()->parent() != anchor)
        instance->transform()->SetParent(anchor, false);
    return instance;
}

Ref<SceneObject> AvatarControlClip::Skin(Wardrobe& wardrobe, SceneObject* source)
{
    if (!source)
        return nullptr;
    // Skins are not instantiated, so the wardrobe may hold a template itself. That is why the
    // loops that hide or destroy its objects test isTemplate first.
    Ref<SceneObject>& known = wardrobe[source->name()];
    if (!known)
        known = source;
    return known;
}

Ref<Info> AvatarControlClip::Make(const AvatarPartInfo& from, Graph& graph, PostPlayback after)
{
    Wardrobe& wardrobe = ShowingOf(graph.player()).prefabList[from.ptype];
    Transform* anchor = m_behaviour->AnchorOf(from.ptype);
    // Copied because instances replace the templates below. Written into the original record, they
    // would stand in for the templates in later builds too.
    const auto made = New<AvatarPartInfo>(from);
    made->sklPrefab = Instance(wardrobe, from.sklPrefab, anchor, graph, after);
    made->bodyPrefab = Skin(wardrobe, from.bodyPrefab);
    made->facePrefab = Skin(wardrobe, from.facePrefab);
    made->hairPrefab = Skin(wardrobe, from.hairPrefab);
    made->boneEffectPrefab = Instance(wardrobe, from.boneEffectPrefab, anchor, graph, after);
    return made;
}

Ref<Playable> AvatarControlClip::CreatePlayable(Graph& graph, SceneObject*)
{
    m_behaviour = New<AvatarControlBehaviour>();
    const Ref<Playable> node = Playable::Make(graph, m_behaviour);
    const TimelinePlayer& player = *graph.player();
    // Make calls ShowingOf again while this reference is in use. A std::map keeps it valid when
    // other entries are added or erased.
    Showing& showing = ShowingOf(graph.player());
    showing.behaviour = m_behaviour;
    for (const auto& [type, wardrobe] : showing.prefabList)
        for (const auto& [name, object] : wardrobe)
            if (object && !object->isTemplate())
                object->SetActive(false);
    SceneObject* root = FindRoot(player);
    // The node then has no director and no avatar, and ChangePart will do nothing.
    if (!root)
        return node;
    FindAnchors(showing.partParent, *root->transform());
    m_behaviour->parent = root;
    m_behaviour->partParent = showing.partParent;
    m_behaviour->director = graph.player();
    // The replaced set stands in as a whole. It began as a copy of all the clip's parts, so none
    // is lost.
    for (const Ref<AvatarPartInfo>& part : showing.parts.empty() ? parts : showing.parts)
        if (part)
            m_behaviour->avatarParts.push_back(Make(*part, graph, PostPlayback::Revert));
    m_behaviour->UpdateAvatar();
    if (XStoryAvatarPartNew* body = m_behaviour->Avatar()->GetPart(XStoryAvatarNew::c_body);
        body && body->transform())
    {
        body->springManager = body->transform()->GetComponent<SpringManager>();
        if (body->springManager)
            body->springManager->setEnabled(false);
    }
    return node;
}

void AvatarControlClip::ChangePart(const AvatarPartInfo& part)
{
    const Ref<TimelinePlayer> player = m_behaviour ? m_behaviour->director : nullptr;
    const Ref<Graph> graph = player ? player->graph() : nullptr;
    // Only a type that the clip itself has can be changed. The records stay as they are, so the
    // next build dresses the former part.
    if (!FindPart(part.ptype) || !graph || !graph->isValid() || !m_behaviour->Avatar())
        return;
    m_behaviour->OnAddPart(*Make(part, *graph, postPlayback));
}

void AvatarControlClip::RepalceParts(const AvatarPartInfo& part)
{
    // Before the first build the player is null. ShowingOf later hands what is stored under null
    // to the first player.
    RepalceParts(part, lastPlayer());
}

void AvatarControlClip::RepalceParts(const AvatarPartInfo& part, TimelinePlayer* player)
{
    if (!FindPart(part.ptype))
        return;
    std::vector<Ref<AvatarPartInfo>>& worn = ShowingOf(player).parts;
    // Copies leave the clip's own records, which other players also use, unaltered. They are made
    // once.
    if (worn.empty())
        for (const Ref<AvatarPartInfo>& own : parts)
            worn.push_back(own ? New<AvatarPartInfo>(*own) : nullptr);
    const auto configured =
        std::ranges::find_if(worn, [&](const auto& own) { return own && own->ptype == part.ptype; });
    if (configured == worn.end())
        return;
    // A piece that the request lacks keeps its old value: a Body request with nothing but a
    // hairPrefab leaves skeleton, body, face and bone effect alone.
    for (Ref<SceneObject> AvatarPartInfo::*piece :
         {&AvatarPartInfo::sklPrefab, &AvatarPartInfo::bodyPrefab, &AvatarPartInfo::hairPrefab,
          &AvatarPartInfo::facePrefab, &AvatarPartInfo::boneEffectPrefab})
        if (part.*piece)
            (**configured).*piece = part.*piece;
}

SceneObject* AvatarControlClip::GetPrefab(const std::string& name, std::int32_t type) const
{
    // The name is the template's: "Sword" finds the instance that is called "Sword [Timeline]".
    const auto showing = m_showings.find(lastPlayer());
    if (showing == m_showings.end())
        return nullptr;
    const auto& prefabList = showing->second.prefabList;
    const auto wardrobe = prefabList.find(static_cast<AvatarPartType>(type));
    if (wardrobe == prefabList.end())
        return nullptr;
    const auto object = wardrobe->second.find(name);
    return object == wardrobe->second.end() ? nullptr : object->second.get();
}

void AvatarControlClip::AddHeadLock()
{
    XStoryAvatarNew* avatar = Avatar();
    auto* body =
        avatar ? dynamic_cast<XStoryAvatarBodyPart*>(avatar->GetPart(XStoryAvatarNew::c_body)) : nullptr;
    if (!body || !body->transform())
        return;
    auto* look = body->transform()->GetComponent<HeadLookController>();
    if (!look)
    {
        Transform* neck = body->GetBone("Bip001 Neck");
        Transform* head = body->GetBone("Bip001 Head");
        Transform* left = body->GetBone("Bip001 L Clavicle");
        Transform* right = body->GetBone("Bip001 R Clavicle");
        // Checked before the component is added, because the next call would take one that is half
        // set up for a complete one.
        if (!neck || !head || !left || !right)
            return;
        look = body->transform()->AddComponent<HeadLookController>();
        look->setEnabled(false);
        look->rootNode = body->transform();
        const auto segment = New<HeadLookController::BendingSegment>();
        segment->firstTransform = neck;
        segment->lastTransform = head;
        segment->bendingMultiplier = 0;
        segment->maxAngleDifference = 0;
        segment->maxBendingAngle = 120;
        segment->responsiveness = 3;
        look->segments = {segment};
        for (Transform* arm : {left, right})
        {
            look->nonAffectedJoints.push_back(New<HeadLookController::NonAffectedJoints>());
            look->nonAffectedJoints.back()->joint = arm;
        }
        look->defaultPos = {0, 2.2f, 0.5f};
        look->angleRange = 60;
        look->overrideAnimation = true;
    }
    body->headLookController = look;
}

void AvatarControlClip::ClearPart()
{
    // The map is emptied before anything is destroyed. Replaced parts go with it, so the next
    // build starts from the clip's own.
    for (const auto& [player, showing] : std::exchange(m_showings, {}))
        for (const auto& [type, wardrobe] : showing.prefabList)
            for (const auto& [name, object] : wardrobe)
                if (object && !object->isTemplate())
                    ::Destroy(object);
}

std::string AvatarControlClip::copyPath(const SceneObject* object)
{
    std::string path;
    // The topmost name is left out: Spine below Hips below Root gives "Hips/Spine", and Root
    // itself an empty path.
    for (const Transform* at = object ? object->transform() : nullptr; at && at->parent(); at = at->parent())
        path = path.empty() ? at->name() : at->name() + "/" + path;
    return path;
}
