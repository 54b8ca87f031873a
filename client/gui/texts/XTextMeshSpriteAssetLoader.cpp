#include "client/gui/texts/XTextMeshSpriteAssetLoader.h"

#include "engine/objects/Register.h"
#include "engine/ui/TextMeshText.h"

REGISTER(XTextMeshSpriteAssetLoader, Component)
{
    c.Field<&XTextMeshSpriteAssetLoader::fontName>("fontName");
}

void XTextMeshSpriteAssetLoader::OnCreate()
{
    BaseAssetLoader::OnCreate();
    textMesh = GetComponent<TextMeshText>();
}

void XTextMeshSpriteAssetLoader::OnAssetAssigned(TextMeshSprites* sprites)
{
    if (textMesh)
        textMesh->setSpriteAsset(sprites);
}
