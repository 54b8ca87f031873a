/*
 * Loads parts through the game interface and holds the templates that a load has added to its
 * request, until they are given back together.
 */
#include "client/story/stage/StoryLoads.h"

using Templates = std::array<SceneObject*, 5>;

static Templates In(const StoryPartRequest& request)
{
    return {request.assetPrefab, request.bodyAssetPrefab, request.faceAssetPrefab, request.hairAssetPrefab,
            request.boneEffectAssetPrefab};
}

Ref<Routine> StoryLoads::Load(const StoryPartRequest& request, std::function<void(StoryPartRequest&)> done)
{
    if (!XSInterface::gameInterface)
        return nullptr;
    return XSInterface::gameInterface->LoadStoryPartCoroutine(
        request,
        [this, before = In(request), done = std::move(done)](StoryPartRequest& served)
        {
            const Templates now = In(served);
            // If the body was given and the hair was missing, just the hair is kept here, since
            // the body was not taken by this load.
            for (std::size_t i = 0; i < now.size(); ++i)
                if (now[i] && !before[i])
                    Keep(now[i]);
            done(served);
        });
}

void StoryLoads::GiveBack()
{
    // The list is emptied first, so a second call gives nothing back twice.
    for (const Ref<Object>& one : std::exchange(m_taken, {}))
        if (one && XSInterface::gameInterface)
            XSInterface::gameInterface->DestroyAsset(one);
}
