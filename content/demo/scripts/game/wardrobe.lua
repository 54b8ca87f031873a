-- The player chooses how to look, before a glass that shows it.
local XGUIAvatar, Vector2 = native.XGUI.XGUIAvatar, native.Vector2
local looks = require("game.looks")
local views = require("game.views")

local wardrobe = {}

local HAIR = 4 -- the row whose swatches have the colour of hair
local NAMES = { 25, 26, 27, 28 } -- ids of the texts on the first row

--- A figure that turns slowly, and with drags over its picture.
local function show(image)
    local viewer, picture = XGUIAvatar.Get(), native.RenderDescription()
    picture.depth, picture.samples = 24, 4
    viewer.texDescriptor = picture
    function viewer.onSceneLoadFinish()
        viewer.rawImage = image
        viewer.cameraActive = true
        viewer:SetDragTarget(image.transform)
    end
    function viewer.onPartLoadDone()
        wardrobe.isDressed = true
    end
    viewer.sceneAssetName = "looks_stage.prefab" -- which may be there at once
    return viewer
end

local function dress(viewer, word)
    local body, hair, dye, shade = looks.read(word)
    local info = XGUIAvatar.AvatarPartInfo()
    info.sklAssetName, info.animatorController = body .. "_skl.prefab", body .. "_oc.overrideController"
    info.meshAssetName, info.faceAssetName = body .. "_skin.prefab", body .. "_lian_skin.prefab"
    info.hairAssetName = hair .. "_tou_skin.prefab"
    viewer:SetAvatarInfo(info)
    viewer:SetMulityColors(table.unpack(dye))
    viewer:SetHairColor(shade)
end

--- `done` gets the choice.
function wardrobe.open(account, done)
    views.open("GUI_Looks_View.prefab", function(view, widgets)
        wardrobe.widgets = widgets
        local chosen = looks.remembered(account)
        local viewer, rings = show(widgets.figure), {}

        local function choose(row, number)
            rings[row][chosen[row]]:SetActive(false)
            rings[row][number]:SetActive(true)
            chosen[row] = number
            dress(viewer, table.concat(chosen))
        end
        for row, choices in ipairs(looks.choices) do
            rings[row] = {}
            for number, choice in ipairs(choices) do
                local swatch = native.SceneObject.Instantiate(widgets.swatch, widgets.panel.transform:Find("Row" .. row))
                swatch:SetActive(true)
                swatch.transform.anchoredPosition = Vector2(56 + number * 72, 0)
                rings[row][number] = swatch.transform:Find("Ring").sceneObject
                local color = row == HAIR and choice or type(choice) == "table" and choice[1]
                if color then
                    swatch:GetComponent("XGUI::XImage").color = native.XUtility.UintToColor(color)
                end
                swatch.transform:Find("Text"):GetComponent("XGUI::XTextMesh").text =
                    color and "" or row == 1 and get_lan(NAMES[number]) or tostring(number)
                swatch:GetComponent("XGUI::XButton").onClick:AddListener(function()
                    choose(row, number)
                end)
            end
            rings[row][chosen[row]]:SetActive(true)
        end
        dress(viewer, table.concat(chosen))

        widgets.title.text, widgets.go.label = get_lan(29), get_lan(30)
        widgets.go.onClick:AddListener(function()
            local word = table.concat(chosen)
            looks.remember(account, word)
            XGUIAvatar.Release(viewer)
            wardrobe.widgets, wardrobe.isDressed = nil, false
            views.close(view)
            done(word)
        end)
    end)
end

return wardrobe
