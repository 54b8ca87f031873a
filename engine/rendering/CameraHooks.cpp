/*
 * Each CameraRenderedHook is in the shared hook list from its constructor to its destructor.
 */
#include "engine/rendering/CameraHooks.h"

#include "engine/rendering/HookList.h"

CameraRenderedHook::CameraRenderedHook()
{
    HookList<CameraRenderedHook>::Join(this);
}

CameraRenderedHook::~CameraRenderedHook()
{
    HookList<CameraRenderedHook>::Leave(this);
}
