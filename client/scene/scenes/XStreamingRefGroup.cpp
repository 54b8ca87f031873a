/*
 * Registers the fields of the mesh and material groups under their names, with `id` and `size` on
 * the base class for both kinds.
 */
#include "client/scene/scenes/XStreamingRefGroup.h"

#include "engine/objects/Register.h"

REGISTER(XStreamingRefGroup, Asset)
{
    c.Field<&XStreamingRefGroup::id>("id");
    c.Field<&XStreamingRefGroup::size>("size");
}

REGISTER(XStreamingMeshRefGroup, XStreamingRefGroup)
{
    c.Field<&XStreamingMeshRefGroup::meshes>("meshes");
}

REGISTER(XStreamingMaterialRefGroup, XStreamingRefGroup)
{
    c.Field<&XStreamingMaterialRefGroup::materials>("materials");
}
