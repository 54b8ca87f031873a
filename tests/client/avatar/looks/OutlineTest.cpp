/*
 * Builds a small folded mesh under a turned and scaled object, adds an outline component to the
 * parent and checks the object it generates. The shaders come in only halfway, so the same
 * component is seen first failing and then succeeding. After that the outline is switched off, its
 * shape is swapped and the component destroyed, with the children counted to see what stays
 * behind.
 */
#include "client/avatar/looks/MeshRendererOutline.h"
#include "tests/client/avatar/AvatarFixture.h"

using OutlineTest = AvatarTest;

TEST_F(OutlineTest, APlainMeshGetsALineAroundIt)
{
    files = {{"Default-Texture.shader", R"({"shaderName": "X_Shader/G_GUI/FrameAnimation"})"},
             {"outline.shader", R"({"shaderName": "X_Shader/A_Default/Color-Outline"})"}};
    Load();
    // Two walls that meet at an edge, whose corners each has for itself.
    auto mesh = New<Mesh>();
    mesh->setVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {0, 0, 0}, {0, 1, 0}, {0, 0, 1}});
    // Corners 0 and 3 share the position (0, 0, 0) but face -z and -x, as do 1 and 4 at (0, 1, 0).
    // Corner 2 has no partner, so averaging must leave it at (0, 0, -1).
    mesh->setNormals({{0, 0, -1}, {0, 0, -1}, {0, 0, -1}, {-1, 0, 0}, {-1, 0, 0}, {-1, 0, 0}});
    mesh->setTriangles({0, 1, 2, 3, 5, 4});
    SceneObject* thing = SceneObject::Make("thing");
    thing->transform()->setEulerAngles({0, 45, 0});
    thing->transform()->setLocalScale(Vector3(2));
    SceneObject* shape = SceneObject::Make("shape", thing->transform());
    shape->transform()->setLocalPosition({0, 3, 0});
    shape->AddComponent<MeshFilter>()->setSharedMesh(mesh);
    shape->AddComponent<MeshRenderer>();

    auto* outline = thing->AddComponent<MeshRendererOutline>();
    outline->averageNormal = true;
    outline->setOutlineColor({1, 0, 0, 1});
    Step();
    EXPECT_EQ(outline->errerFlag(), MeshRendererOutline::ErrerFlag::FindNotShader) << "not loaded yet";
    LoadShaders();
    ASSERT_TRUE(outline->GenOutlineObject(true));
    const SceneObject* line = outline->outlineObject();
    EXPECT_EQ(line->name(), "Outline_thing");
    EXPECT_TRUE(NearlyEqual(line->transform()->localPosition(), Vector3(0, 3, 0)));
    EXPECT_TRUE(NearlyEqual(line->transform()->lossyScale(), shape->transform()->lossyScale()));
    EXPECT_EQ(line->GetComponent<MeshRenderer>()->sharedMaterial()->color(), (Color{1, 0, 0, 1}));
    const Mesh* own = line->GetComponent<MeshFilter>()->sharedMesh();
    EXPECT_TRUE(NearlyEqual(own->normals()[0], own->normals()[3])) << "no gap at the edge";
    EXPECT_EQ(own->normals()[2], Vector3(0, 0, -1));
    outline->isOn = false;
    Step();
    EXPECT_FALSE(line->activeSelf());

    // Another shape has its own.
    outline->isOn = true;
    DestroyNow(shape);
    Step();
    // No children means that the generated line went together with the shape it was drawn for.
    EXPECT_EQ(thing->transform()->childCount(), 0);
    SceneObject* next = SceneObject::Make("next", thing->transform());
    next->AddComponent<MeshFilter>()->setSharedMesh(mesh);
    next->AddComponent<MeshRenderer>();
    outline->Find();
    Step();
    ASSERT_TRUE(outline->outlineObject());
    EXPECT_TRUE(outline->outlineObject()->activeSelf());
    DestroyNow(outline);
    // Only the shape called next is left; the component took its line with it.
    EXPECT_EQ(thing->transform()->childCount(), 1);
}
