#include "client/minigame/TinyGameManager.h"

#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TinyGameUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER_ENUM(GameState)
{
    c.Value("Initialize", GameState::Initialize);
    c.Value("Running", GameState::Running);
    c.Value("Story", GameState::Story);
    c.Value("Pause", GameState::Pause);
    c.Value("End", GameState::End);
    c.Value("Dead", GameState::Dead);
}

REGISTER_ENUM(GameEndMode)
{
    c.Value("Immediately", GameEndMode::Immediately);
    c.Value("PlayerOutOSight", GameEndMode::PlayerOutOSight);
}

REGISTER(TinyGameManager, Component)
{
    using M = TinyGameManager;
    c.Static<&M::instance>("instance");
    c.Static<&M::debug>("debug");
    c.Static<&M::playerControllable>("playerControllable");
    c.Static<&M::checkPlayerOutOfSight>("checkPlayerOutOfSight");
    c.Static<&M::onStateChange>("onStateChange");
    c.Field<&M::gameState>("gameState");
    c.Field<&M::gameEndMode>("gameEndMode");
    c.Field<&M::frameRate>("frameRate");
    c.Field<&M::fixedDeltaTime>("fixedDeltaTime");
    c.Field<&M::checkFrameRate>("checkFrameRate");
    c.Field<&M::gameRoot>("gameRoot");
    c.Field<&M::blockRequire>("blockRequire");
    c.Field<&M::cameraRoot>("cameraRoot");
    c.Field<&M::entityRoot>("entityRoot");
    c.Field<&M::blockRoot>("blockRoot");
    c.Field<&M::blockRootHeap>("blockRootHeap");
    c.Field<&M::blockRootTail>("blockRootTail");
    c.Field<&M::blockRootOrigin>("blockRootOrigin");
    c.Field<&M::backGroundBlockRoot>("backGroundBlockRoot");
    c.Field<&M::cameraSpot>("cameraSpot");
    c.Field<&M::blockRoots>("blockRoots");
    c.Field<&M::platformBlockRoots>("platformBlockRoots");
    c.Field<&M::virtualCameras>("virtualCameras");
    c.Field<&M::cameraBrain>("cameraBrain");
    c.Field<&M::blocksPrefab>("blocksPrefab");
    c.Field<&M::backGroundBlockPrefab>("backGroundBlockPrefab");
    c.Field<&M::blockSpeedScale>("blockSpeedScale");
    c.Field<&M::bgBlockSpeedScale>("bgBlockSpeedScale");
    c.Field<&M::hangingCameraSpotYFactor>("hangingCameraSpotYFactor");
    c.Field<&M::CameraInitializeToRunning>("CameraInitializeToRunning");
    c.Field<&M::_camera>("_camera", Marks::Content);
    c.Field<&M::m_player>("m_player", Marks::Content);
    c.Property<&M::Camera>("Camera");
    c.Property<&M::cameraFollow, &M::setCameraFollow>("cameraFollow");
    c.Property<&M::player>("player");
    c.Property<&M::isRunning>("isRunning");
    c.Property<&M::isPause>("isPause");
    c.Property<&M::isInStory>("isInStory");
    c.Property<&M::isEnd>("isEnd");
    c.Operation<&M::SetState>("SetState");
    c.Operation<&M::IsState>("IsState");
    c.Operation<&M::GetPlayerPos>("GetPlayerPos");
    c.Operation<Overload<std::int32_t>(&M::SwitchCamera)>("SwitchCamera");
    c.Operation<Overload<const std::string&>(&M::SwitchCamera)>("SwitchCamera");
    c.Operation<&M::SetPlatformBlockRootWrapMode>("SetPlatformBlockRootWrapMode");
    c.Operation<&M::SetPlatformBlockRootGenerateMode>("SetPlatformBlockRootGenerateMode");
    c.Operation<&M::OnDestroyBlock>("OnDestroyBlock");
    c.Operation<&M::OnBlockRootEnd>("OnBlockRootEnd");
    c.Operation<&M::CallEntitysOnStateChange>("CallEntitysOnStateChange");
}

void TinyGameManager::ReleasePlayer()
{
    playerControllable = checkPlayerOutOfSight = true;
}

void TinyGameManager::OnCreate()
{
    if (instance)
        ReleasePlayer();
    instance = Ref(this);
    HoldFrameRate();

    gameRoot = sceneObject();
    const Transform* level = transform();
    cameraRoot = level->Find("Cameras");
    blockRequire = level->Find("BlockRequire");
    entityRoot = level->Find("Entitys");
    blockRoot = level->Find("Blocks");
    backGroundBlockRoot = level->Find("BackGroundBlocks");
    blockRootHeap = level->Find("BlockRequire/Heap");
    blockRootTail = level->Find("BlockRequire/Tail");
    blockRootOrigin = level->Find("BlockRequire/Origin");

    m_player = FindPlayer(true);
    FindCameras();
    FindBlockRoots();
}

void TinyGameManager::OnEnable()
{
    if (!instance)
        instance = Ref(this);
}

void TinyGameManager::OnDisable()
{
    if (instance == this)
        instance = nullptr;
}

void TinyGameManager::OnDestroy()
{
    for (const Ref<VirtualCamera>& camera : virtualCameras)
        VirtualCameraSwitcher::Unregister(camera);
    if (!instance)
        ReleasePlayer();
}

void TinyGameManager::FindCameras()
{
    if (!cameraRoot)
        return;
    const SceneObject& rig = *cameraRoot->sceneObject();
    cameraSpot = cameraRoot->Find("CameraSpot");
    _camera = rig.GetComponentInChildren<::Camera>(true);
    virtualCameras.clear();
    rig.ForEachInChildren<VirtualCamera>(true,
                                         [&](VirtualCamera& camera)
                                         {
                                             virtualCameras.emplace_back(&camera);
                                             if (m_player)
                                                 camera.follow = cameraSpot;
                                             VirtualCameraSwitcher::Register(&camera);
                                         });
    cameraBrain = sceneObject()->GetComponentInChildren<CameraBrain>(true);
}

void TinyGameManager::FindBlockRoots()
{
    blockRoots.clear();
    platformBlockRoots.clear();
    sceneObject()->ForEachInChildren<TBlockRoot>(false,
                                                 [&](TBlockRoot& root) { blockRoots.emplace_back(&root); });
    for (const Ref<TBlockRoot>& root : blockRoots)
        if (root->HasPlatforms())
        {
            platformBlockRoots.push_back(root);
            return;
        }
}

TPlayerEntity* TinyGameManager::FindPlayer(bool atOrigin) const
{
    TPlayerEntity* found = nullptr;
    if (!entityRoot)
        return found;
    entityRoot->sceneObject()->ForEachInChildren<TPlayerEntity>(false,
                                                                [&](TPlayerEntity& player)
                                                                {
                                                                    if (player.tag() != "Player")
                                                                        return;
                                                                    found = &player;
                                                                    if (atOrigin && blockRootOrigin)
                                                                        player.transform()->setPosition(
                                                                            blockRootOrigin->position());
                                                                });
    return found;
}

TPlayerEntity* TinyGameManager::player() const
{
    if (!m_player)
        m_player = FindPlayer(false);
    return m_player;
}

Vector3 TinyGameManager::GetPlayerPos() const
{
    const TPlayerEntity* found = player();
    return found ? found->transform()->position() : c_zero;
}

void TinyGameManager::setCameraFollow(bool follow)
{
    if (cameraBrain)
        cameraBrain->setEnabled(follow);
}

void TinyGameManager::HoldFrameRate() const
{
    if (Clock::targetFrameRate() != frameRate)
        Clock::setTargetFrameRate(frameRate);
    if (Clock::fixedStep() != fixedDeltaTime && fixedDeltaTime > 0)
        Clock::setFixedStep(fixedDeltaTime);
}

void TinyGameManager::Update()
{
    if (checkFrameRate && instance)
        instance->HoldFrameRate();
}

void TinyGameManager::FixedUpdate()
{
    for (std::size_t i = 0; i < blockRoots.size(); ++i)
        if (const Ref<TBlockRoot> root = blockRoots[i])
            root->Step();
}

void TinyGameManager::SetState(GameState state)
{
    if (state != gameState)
        ChangeState(state, std::exchange(gameState, state));
}

void TinyGameManager::ChangeState(GameState state, GameState oldState)
{
    onStateChange.Raise(state, oldState);
    if (gameState != state) // who heard it has set another, and everybody knows that one already
        return;
    switch (state)
    {
    case GameState::Running:
        SwitchCamera(oldState == GameState::Initialize && !CameraInitializeToRunning.empty()
                         ? CameraInitializeToRunning
                         : "RunningCamera");
        break;
    case GameState::Story:
        SwitchCamera("StoryCamera");
        break;
    case GameState::End:
        TinyGameUtility::Log("结束");
        setCameraFollow(false);
        break;
    default:
        SwitchCamera("RunningCamera");
    }
    CallEntitysOnStateChange(state, oldState);
}

void TinyGameManager::CallEntitysOnStateChange(GameState state, GameState oldState)
{
    // Any of them may change what is there.
    std::vector<Ref<TEntity>> told{player()};
    for (const Ref<TBlockRoot>& root : platformBlockRoots)
        if (root)
            for (const Ref<TBlock>& block : root->ActiveBlocks)
                if (block)
                    told.insert(told.end(), block->entitys.begin(), block->entitys.end());
    for (const Ref<TEntity>& entity : told)
        if (entity)
            entity->OnStateChange(state, oldState);
}

void TinyGameManager::SwitchCamera(std::int32_t index)
{
    if (index >= 0 && index < std::ssize(virtualCameras))
        VirtualCameraSwitcher::SwitchCamera(virtualCameras[static_cast<std::size_t>(index)]);
}

void TinyGameManager::SwitchCamera(const std::string& gobjName)
{
    for (const Ref<VirtualCamera>& camera : virtualCameras)
        if (camera && camera->name() == gobjName)
        {
            VirtualCameraSwitcher::SwitchCamera(camera);
            return;
        }
}

void TinyGameManager::SetPlatformBlockRootWrapMode(BlockWrapMode wrapMode)
{
    for (const Ref<TBlockRoot>& root : platformBlockRoots)
        if (root)
            root->blockWrapMode = wrapMode;
}

void TinyGameManager::SetPlatformBlockRootGenerateMode(BlockGenerateMode generateMode)
{
    for (const Ref<TBlockRoot>& root : platformBlockRoots)
        if (root)
            root->blockGenerateMode = generateMode;
}

void TinyGameManager::OnDestroyBlock(Transform* block)
{
    for (std::size_t i = 0; entityRoot && i < entityRoot->children().size(); ++i)
        if (auto* entity = entityRoot->children()[i]->GetComponent<TEntity>())
            entity->OnDestroyBlock(block);
}

void TinyGameManager::OnBlockRootEnd(TBlock* block)
{
    if (dynamic_cast<TPlatformBlock*>(block))
        SetState(GameState::End);
}
