#pragma once

#include "engine/objects/Ref.h"

class Graphic;

/// The frame's pass over all that changed in the interface: layout, clipping, then meshes.
class UIRebuild
{
public:
    /// What is marked while meshes are being built waits for the next pass.
    static void Add(Graphic& graphic);
    static void Run();

private:
    static void BuildMarked();
};
