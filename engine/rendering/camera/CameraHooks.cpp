/*
 * Enters each hook in the shared list when constructed and removes it when destroyed.
 */
#include "engine/rendering/camera/CameraHooks.h"

#include "engine/rendering/camera/HookList.h"

CameraRenderedHook::CameraRenderedHook()
{
    HookList<CameraRenderedHook>::Join(this);
}

CameraRenderedHook::~CameraRenderedHook()
{
    HookList<CameraRenderedHook>::Leave(this);
}
