/*
 * Registers AssetLoader as a kind of Waitable, with no members listed.
 */
#include "client/assets/AssetLoader.h"

#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(AssetLoader, Waitable) {}
