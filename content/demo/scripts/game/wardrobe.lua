-- The player chooses how to look, before a glass that shows it.
local XGUIAvatar, Vector2 = native.XGUI.XGUIAvatar, native.Vector2
local looks = require("game.looks")
local routines = require("game.routines")
local views = require("game.views")

local wardrobe = {}

local view, viewer

local PATIENCE = 10 -- seconds until all shows without a figure too
local HAIR = 4 -- the row whose swatches have the colour of hair
local NAMES = { 25, 26, 27, 28 } -- ids of the texts on the first row

local function dye(viewer, chosen)
    local _, _, dyes, shade = looks.read(table.concat(chosen))
    viewer:SetMulityColors(table.unpack(dyes))
    viewer:SetHairColor(shade)
end

--- A figure that turns slowly, and with drags over its picture.
local function show(image, chosen)
    local viewer, picture = XGUIAvatar.Get(), native.RenderDescription()
    picture.depth, picture.samples = 24, 4
    viewer.texDescriptor = picture
    viewer.xAvatar.shadowQuality = native.RirUdero.XAvatar.ShadowQuality.High -- it would seem to float
    function viewer.onSceneLoadFinish()
        viewer.rawImage = image
        viewer.cameraActive = true
        viewer:SetDragTarget(image.transform)
    end
    function viewer.onPartLoadDone()
        dye(viewer, chosen) -- a new body comes in its own colours
        wardrobe.isDressed = true
    end
    viewer.sceneAssetName = "looks_stage.prefab" -- which may be there at once
    return viewer
end

local function dress(viewer, chosen)
    local body, hair = looks.read(table.concat(chosen))
    local info = XGUIAvatar.AvatarPartInfo()
    info.sklAssetName, info.animatorController = body .. "_skl.prefab", body .. "_oc.overrideController"
    info.meshAssetName, info.faceAssetName = body .. "_skin.prefab", body .. "_lian_skin.prefab"
    info.hairAssetName = hair .. "_tou_skin.prefab"
    viewer:SetAvatarInfo(info)
    dye(viewer, chosen)
end

function wardrobe.close()
    if view then
        XGUIAvatar.Release(viewer)
        views.close(view)
        view, viewer, wardrobe.widgets, wardrobe.isDressed = nil, nil, nil, false
    end
end

--- `done` gets the choice. `leave` is called if the player goes back instead.
function wardrobe.open(account, done, leave)
    views.open("GUI_Looks_View.prefab", function(opened, widgets)
        wardrobe.close() -- there may be an earlier one
        view, wardrobe.widgets = opened, widgets
        local chosen, rings = looks.remembered(account), {}
        viewer = show(widgets.figure, chosen)

        local function choose(row, number)
            rings[row][chosen[row]]:SetActive(false)
            rings[row][number]:SetActive(true)
            chosen[row] = number
            dress(viewer, chosen)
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
        dress(viewer, chosen)
        opened:SetActive(false)
        routines.start(function()
            routines.await(function() return wardrobe.isDressed or view ~= opened end, PATIENCE)
            if view == opened then
                views.appear(opened)
            end
        end)

        widgets.title.text, widgets.go.label = get_lan(29), get_lan(30)
        widgets.go.onClick:AddListener(function()
            local word = table.concat(chosen)
            looks.remember(account, word)
            wardrobe.close()
            done(word)
        end)
    end, leave)
end

return wardrobe
