/*
 * Registers the rig without members and defines the shared `make`.
 */
#include "client/scene/CameraRig.h"

#include "engine/objects/Register.h"

REGISTER(CameraRig, Component) {}

Callback<CameraRig*> CameraRig::make;
