/*
 * Registers the vertex fields under their C++ names, so that a renamed member needs its string
 * changed as well.
 */
#include "engine/rendering/textures/Vertex.h"

#include "engine/objects/Register.h"

REGISTER(Vertex)
{
    c.Field<&Vertex::position>("position");
    c.Field<&Vertex::normal>("normal");
    c.Field<&Vertex::tangent>("tangent");
    c.Field<&Vertex::color>("color");
    c.Field<&Vertex::uv0>("uv0");
    c.Field<&Vertex::uv1>("uv1");
    c.Field<&Vertex::uv2>("uv2");
    c.Field<&Vertex::uv3>("uv3");
}
