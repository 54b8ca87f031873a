-- 2,000 messages of different heights with emoji, pictures and links.
local Emoji, Vector2 = native.XGUI.EmojiText, native.Vector2

local lines = {
    "有人一起去湖边吗？ &smile#1&",
    "The pavilion is open again.\nMeet me &there#pavilion#7fd0ff& &smile#1&&smile#1&",
    "好的，马上到。",
    "Trading &a silver bow#svrItem@17#ffd060& for two potions",
}

--- A sheet with one picture, which texts name "smile" of sheet 1.
local function makeSheet(sprite)
    local frame, group, sheet = Emoji.SpriteInfor(), Emoji.SpriteInforGroup(), Emoji.SpriteAsset()
    frame.Uv = { Vector2(0, 1), Vector2(1, 1), Vector2(1, 0), Vector2(0, 0) }
    group.Tag, group.ListSpriteInfor = "smile", { frame }
    sheet.Id, sheet.TexSource, sheet.ListSpriteGroup = 1, sprite.texture, { group }
    return sheet
end

return function(area, view, assets)
    local object = native.SceneObject.Instantiate(view.chat, area)
    local content = object.transform:GetChild(0)
    -- The sheet has to be there before the manager that reads it wakes up.
    content:Find("Pictures"):GetComponent("XGUI::EmojiText::SpriteGraphic").m_spriteAsset = makeSheet(assets.dot)
    content:Find("cell_tpl0"):GetComponent("XGUI::EmojiText::XInlineText").font = native.Font.packaged
    object:SetActive(true)

    local chat, nodes = object:GetComponent("XGUI::XChatComponent"), {}
    chat.onCreateRenderer:AddListener(function(node)
        nodes[node.instanceID] = node
        node.hreftext.OnHrefClick:AddListener(function(id)
            native.SystemTipGUI.ShowTip(id, true)
        end)
    end)
    chat.onUpdateRendererLua:AddListener(function(id)
        local node = nodes[id]
        node.hreftext.text = ("%d  %s"):format(node.index + 1, lines[node.index % #lines + 1])
    end)
    for i = 0, 1999 do
        chat:InsertItem(0, i)
    end
    return object:GetComponent("XGUI::XScrollRect")
end
