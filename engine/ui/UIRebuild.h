#pragma once

#include "engine/objects/Ref.h"

class Graphic;

/// Updates all changed parts of the user interface, once a frame: layout, clipping, then meshes.
class UIRebuild
{
public:
    /// Marks a graphic. Those marked while meshes are being built wait for the next pass.
    static void Add(Graphic& graphic);
    static void Run();

private:
    static void BuildMarked();
};
