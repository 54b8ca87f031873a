/*
 * Hands the sheet loaded under `fontName` to the text component on the same object, and does
 * nothing if there is none.
 */
#include "client/gui/texts/XTextMeshSpriteAssetLoader.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/TextMeshText.h"

REGISTER(XTextMeshSpriteAssetLoader, Component)
{
    c.Field<&XTextMeshSpriteAssetLoader::fontName>("fontName");
}

void XTextMeshSpriteAssetLoader::OnAssetAssigned(TextMeshSprites* sprites)
{
    if (auto* textMesh = GetComponent<TextMeshText>())
        textMesh->setSpriteAsset(sprites);
}
