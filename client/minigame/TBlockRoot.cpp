/*
 * Keeps a row of blocks going: it adopts those that stand in the level, adds new ones at the right
 * end, ends the oldest at the left and shifts them all. Start runs first and parks the level's
 * blocks that the player does not stand on as templates. Step then drives the row in a fixed
 * order, with ActiveBlocks as the shared state: its front is the oldest block, its back the
 * newest. Templates come from GetNextBlockPrefab, whose indices remember the last one taken, and
 * Generate turns them into connected, initialised blocks. Little happens while IsVaild is false,
 * as during a pause.
 */
#include "client/minigame/TBlockRoot.h"

#include "client/minigame/TBlockUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(TBlockRoot, Component)
{
    using Root = TBlockRoot;
    c.Field<&Root::blockWrapMode>("blockWrapMode");
    c.Field<&Root::blockGenerateMode>("blockGenerateMode");
    c.Field<&Root::Moveable>("Moveable");
    c.Field<&Root::MoveDirection>("MoveDirection");
    c.Field<&Root::MoveSpeed>("MoveSpeed");
    c.Field<&Root::MoveSpeedScale>("MoveSpeedScale");
    c.Field<&Root::ExtendTailScale>("ExtendTailScale");
    c.Field<&Root::BlockPrefab>("BlockPrefab");
    c.Field<&Root::DefaultBlockIndex>("DefaultBlockIndex", Marks::ReadWrite);
    c.Field<&Root::DefaultBlockPrefabs>("DefaultBlockPrefabs");
    c.Field<&Root::BlockIndex>("BlockIndex", Marks::ReadWrite);
    c.Field<&Root::BlockPrefabs>("BlockPrefabs");
    c.Field<&Root::_defaultBlockRoot>("_defaultBlockRoot", Marks::Content);
    c.Field<&Root::BlockRoot>("BlockRoot");
    c.Field<&Root::ActiveBlocks>("ActiveBlocks", Marks::ReadWrite);
    c.Field<&Root::extendGenRequireCount>("extendGenRequireCount", Marks::ReadWrite);
    c.Unused(
        {"DefaultBlockIndex", "BlockIndex", "extendGenRequireCount"}); // each copy starts with the defaults
    c.Static<&Root::defaultBlockLocalPosition>("defaultBlockLocalPosition");
    c.Property<&Root::defaultBlockRoot>("defaultBlockRoot");
    c.Property<&Root::isBlockEnd>("isBlockEnd");
    c.Operation<&Root::IsVaild>("IsVaild");
    c.Operation<&Root::GetMoveSpeedScale>("GetMoveSpeedScale");
    c.Operation<&Root::CheckActiveBlocksValid>("CheckActiveBlocksValid");
    c.Operation<&Root::UpdateActiveBlocks>("UpdateActiveBlocks");
    c.Operation<&Root::FixedUpdateActiveBlocks>("FixedUpdateActiveBlocks");
    c.Operation<&Root::CheckBlockGeneration>("CheckBlockGeneration");
    c.Operation<&Root::MoveActiveBlocks>("MoveActiveBlocks");
    c.Operation<&Root::GetNextBlockPrefab>("GetNextBlockPrefab");
}

/// Blocks without a length or a tail could follow each other without end.
constexpr std::size_t c_max = 200;

void TBlockRoot::OnCreate()
{
    // Whatever was stored for these is dropped: the list is filled anew by adoption, and the row
    // is always its own transform.
    ActiveBlocks.clear();
    m_hasAdopted = false;
    BlockRoot = transform();
}

void TBlockRoot::Start()
{
    // Blocks under the player stay; the others become the default sequence, in their order in the level.
    const auto blocks = BlockRoot->sceneObject()->GetComponentsInChildren(ClassOf<TBlock>());
    // Walking backwards while inserting at the front keeps the order: for A, B, C the list grows
    // as C, then B C, then A B C, ahead of any templates it already held.
    for (auto at = blocks.rbegin(); at != blocks.rend(); ++at)
    {
        auto* block = static_cast<TBlock*>(at->get());
        if (!block || block->CoverPlayer())
            continue;
        // With no place to park, the remaining blocks stay below the row and are adopted like the
        // one under the player.
        Transform* parking = defaultBlockRoot();
        if (!parking)
            return;
        block->transform()->SetParent(parking);
        block->transform()->setLocalPosition(defaultBlockLocalPosition);
        DefaultBlockPrefabs.insert(DefaultBlockPrefabs.begin(), block->sceneObject());
        // The parked block now serves only as a template. Its copies inherit the inactive state,
        // which is why Generate switches them on.
        block->sceneObject()->SetActive(false);
    }
}

Transform* TBlockRoot::defaultBlockRoot()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    if (_defaultBlockRoot || !manager || !manager->gameRoot)
        return _defaultBlockRoot;
    Transform* level = manager->gameRoot->transform();
    // The id keeps the holders of several rows apart, and looking for the name first reuses a
    // holder that already exists.
    const std::string name = "DefaultBlockRoot(" + std::to_string(sceneObject()->id()) + ")";
    _defaultBlockRoot = level->Find(name);
    if (!_defaultBlockRoot)
        _defaultBlockRoot = SceneObject::Make(name, level)->transform();
    return _defaultBlockRoot;
}

bool TBlockRoot::isBlockEnd() const
{
    // The index equals the count only after a request beyond the last template. With three
    // templates, 2 means the last one is in use and 3 means the end.
    return blockWrapMode == BlockWrapMode::Hold && DefaultBlockIndex >= std::ssize(DefaultBlockPrefabs);
}

bool TBlockRoot::IsVaild() const
{
    const TinyGameManager* manager = TinyGameManager::instance;
    // GetMoveSpeedScale relies on this test of the manager and uses it without one of its own.
    return BlockRoot && manager && !manager->isPause() && !manager->isEnd() &&
           !manager->IsState(GameState::Initialize);
}

bool TBlockRoot::HasPlatforms() const
{
    return sceneObject()->GetComponentInChildren<TPlatformBlock>() ||
           std::ranges::any_of(BlockPrefabs, [](const Ref<SceneObject>& block)
                               { return block && block->GetComponent<TPlatformBlock>(); });
}

void TBlockRoot::Update()
{
    if (IsVaild())
        UpdateActiveBlocks();
}

void TBlockRoot::Step()
{
    if (!IsVaild())
        return;
    // Adoption comes first because generation refuses to work without it. Moving comes last, so a
    // block made in this step shifts together with its neighbour and the joint stays closed.
    CheckActiveBlocksValid();
    FixedUpdateActiveBlocks();
    CheckBlockGeneration();
    MoveActiveBlocks();
}

void TBlockRoot::CheckActiveBlocksValid()
{
    // The flag is set only once BlockRoot exists, since the first test cuts the second short.
    // Later calls leave at once.
    if (!BlockRoot || std::exchange(m_hasAdopted, true))
        return;
    // The loop walks a copy of the children, so Init may add or move some. Their order becomes the
    // order of the row, so they must stand from left to right.
    for (const Ref<Transform>& child :
         std::vector<Ref<Transform>>(BlockRoot->children().begin(), BlockRoot->children().end()))
        if (TBlock* block = child ? TBlockUtility::SetupBlock(child->sceneObject(), this) : nullptr)
        {
            ActiveBlocks.emplace_back(block);
            block->Init();
        }
}

void TBlockRoot::UpdateActiveBlocks()
{
    // An index and a copied reference stay usable when a callback changes the list; an iterator
    // might not.
    for (std::size_t i = 0; i < ActiveBlocks.size(); ++i)
        if (const Ref<TBlock> block = ActiveBlocks[i])
            block->OnUpdate();
}

void TBlockRoot::FixedUpdateActiveBlocks()
{
    for (std::size_t i = 0; i < ActiveBlocks.size(); ++i)
        if (const Ref<TBlock> block = ActiveBlocks[i])
            block->OnFixedUpdate();
}

void TBlockRoot::CheckBlockGeneration()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    // Before adoption the list is empty even if blocks stand in the level, and a new one would be
    // laid over them.
    if (!m_hasAdopted || !manager)
        return;
    if (ActiveBlocks.empty())
    {
        if (manager->blockRootTail)
            Generate(nullptr);
        return;
    }
    const Ref<TBlock> newest = ActiveBlocks.back();
    // Without a heap mark its position reads as zero, and the test against the player would say
    // nothing about the block.
    if (newest && newest->Heap && ActiveBlocks.size() < c_max)
    {
        const bool isReached = newest->PassHeap();
        if (isReached || extendGenRequireCount > 0)
        {
            // Only a block made ahead of the player uses up a request, even if none comes of it.
            // From 1 the count falls to 0, and a new block with needConnectBlock raises it to 1
            // again for the next step.
            extendGenRequireCount -= !isReached;
            const bool wasEnd = isBlockEnd();
            const TBlock* made = Generate(newest);
            if (made && made->needConnectBlock)
                ++extendGenRequireCount;
            // True just for the request that runs past the last template, so the tail event of the
            // final block is armed once and not in every step.
            if (!made && !wasEnd && isBlockEnd())
                newest->SetLast();
        }
    }
    DestroyOldest();
}

TBlock* TBlockRoot::Generate(TBlock* after)
{
    const Ref<SceneObject> prefab = GetNextBlockPrefab();
    if (!prefab)
        return nullptr;
    // Tested on the template, before anything is copied, so a refusal leaves no stray object in
    // the level.
    if (!prefab->GetComponent<TBlock>())
    {
        if (std::exchange(m_refused, prefab) != prefab) // it may be asked for in each step
            Log::Warning("[TinyGame]The template \"" + prefab->name() + "\" is no block");
        return nullptr;
    }
    SceneObject* object = Instantiate(prefab.get(), BlockRoot);
    object->SetActive(true);
    if (after)
        TBlockUtility::Block_Connect(*after->transform(), *object->transform());
    else
    {
        object->transform()->SetAsLastSibling();
        // Callers pass no predecessor only after checking the manager and its blockRootTail.
        object->transform()->setPosition(TinyGameManager::instance->blockRootTail->position());
    }
    TBlock* block = TBlockUtility::SetupBlock(object, this);
    ActiveBlocks.emplace_back(block);
    if (ActiveBlocks.size() == c_max)
        Log::Warning("[TinyGame]The row \"" + name() + "\" is full: its oldest block never ends");
    block->Init();
    return block;
}

void TBlockRoot::DestroyOldest()
{
    if (ActiveBlocks.empty())
        return;
    const Ref<TBlock> oldest = ActiveBlocks.front();
    if (!oldest)
    {
        ActiveBlocks.erase(ActiveBlocks.begin()); // someone else has ended it
        return;
    }
    // A block without a tail is never ended here, and as only the front is looked at, those behind
    // it wait too.
    if (!oldest->Tail || !oldest->CanDestroy())
        return;
    // Taken out before anyone is told, so that code called from the manager finds the row without
    // it. That code may also end the block itself, hence the second test below.
    ActiveBlocks.erase(ActiveBlocks.begin());
    if (const Ref<TinyGameManager> manager = TinyGameManager::instance)
        manager->OnDestroyBlock(oldest->transform());
    if (oldest)
        oldest->Destroy();
}

SceneObject* TBlockRoot::GetNextBlockPrefab()
{
    switch (blockGenerateMode)
    {
    case BlockGenerateMode::SinglePrefab:
        return BlockPrefab;
    case BlockGenerateMode::MultipsPrefabs:
        if (BlockPrefabs.empty())
            return nullptr;
        // With three templates the index runs -1, 0, 1, 2, 0. A value outside that range, such as
        // 7, also starts again at 0.
        BlockIndex = BlockIndex >= -1 && BlockIndex < std::ssize(BlockPrefabs) - 1 ? BlockIndex + 1 : 0;
        return BlockPrefabs[static_cast<std::size_t>(BlockIndex)];
    case BlockGenerateMode::DefaultPrefabs:
        break;
    default:
        return nullptr;
    }
    const auto count = static_cast<std::int32_t>(DefaultBlockPrefabs.size());
    // Past the last of three templates, Hold sets 3 and yields nothing from then on, LoopOne
    // repeats 2, and the other modes return to 0. An empty list yields nothing in any mode.
    if (DefaultBlockIndex >= -1 && DefaultBlockIndex < count - 1)
        ++DefaultBlockIndex;
    else if (blockWrapMode == BlockWrapMode::Hold || count == 0)
    {
        DefaultBlockIndex = count;
        return nullptr;
    }
    else
        DefaultBlockIndex = blockWrapMode == BlockWrapMode::LoopOne ? count - 1 : 0;
    return DefaultBlockPrefabs[static_cast<std::size_t>(DefaultBlockIndex)];
}

float TBlockRoot::GetMoveSpeedScale() const
{
    // The part of the player's speed that the blocks take on: a scale of 0.25 leaves 0.75, which
    // at a running speed of 8 gives 6. Without a player the share itself is returned.
    const float share = 1 - MoveSpeedScale;
    TinyGameManager* manager = TinyGameManager::instance;
    const TPlayerEntity* player = IsVaild() ? manager->player() : nullptr;
    return player ? share * player->runningHorizentalSpeed() : share;
}

void TBlockRoot::MoveActiveBlocks()
{
    TinyGameManager* manager = TinyGameManager::instance;
    const TPlayerEntity* player = manager ? manager->player() : nullptr;
    if (!Moveable || !player || !player->simulatedX)
        return;
    const Vector3 displacement = MoveDirection * GetMoveSpeedScale() * float(Clock::fixedStep());
    // A displacement that is not finite would spoil the positions for good, as each step adds to
    // the last.
    if (displacement == c_zero || !IsFinite(displacement))
        return;
    for (const Ref<TBlock>& block : ActiveBlocks)
        if (block)
            block->Move(displacement);
}
