/*
 * Starts the load of a streamed scene when its root component starts, passing on the centre and
 * fade-in values stored there.
 */
#include "client/scene/scenes/XStreamingScene.h"

#include "client/scene/scenes/XStreamingLoader.h"
#include "engine/objects/Register.h"

REGISTER(XStreamingScene, Component)
{
    c.Static<&XStreamingScene::manual>("manual");
    c.Field<&XStreamingScene::streamingRendererHandles>("streamingRendererHandles");
    c.Field<&XStreamingScene::streamingPrefabHandles>("streamingPrefabHandles");
    c.Field<&XStreamingScene::referenceCenter>("referenceCenter");
    c.Field<&XStreamingScene::fadeinAnimaRadius>("fadeinAnimaRadius");
    c.Field<&XStreamingScene::fadeinAnimaDuration>("fadeinAnimaDuration");
    c.Field<&XStreamingScene::fadeinAnimaDelay>("fadeinAnimaDelay");
}

void XStreamingScene::Start()
{
    // The flag is static and so holds for all scenes. It has to be set before this runs, as it is
    // read only once per start.
    if (!manual)
        XStreamingLoader::instance()->Load(referenceCenter, fadeinAnimaRadius, fadeinAnimaDuration,
                                           fadeinAnimaDelay);
}
