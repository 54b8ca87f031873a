/*
 * Registers three detail settings of the terrain; the heights themselves are not among them.
 */
#include "engine/rendering/stored/Terrain.h"

#include "engine/objects/Register.h"

REGISTER(Terrain, Component)
{
    c.Field<&Terrain::heightmapPixelError>("heightmapPixelError");
    c.Field<&Terrain::drawsTreesAndFoliage>("drawsTreesAndFoliage");
    c.Field<&Terrain::baseMapResolution>("baseMapResolution");
}
