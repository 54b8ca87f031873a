-- What players may set: the picture's quality and pace, how loud things are, and the developers' overlay. All but the
-- overlay is there again at the next start.
local AudioManager, LocalPrefs = native.AudioManager, native.LocalPrefs
local quality = require("game.quality")
local sound = require("game.sound")
local views = require("game.views")

local settings = {}

local LEVELS = 5 -- of quality, from lowest to highest
local RATES = { 30, 60 } -- frames a second
local VOLUMES = { music = "MusicVolume", effect = "EffectVolume", speech = "VoiceVolume" } -- sliders and mixer groups

local view, isOverlayOn

--- Called once, when the game starts. The quality begins with the valley.
function settings.start()
    native.Clock.targetFrameRate = LocalPrefs.GetInt("rate", RATES[1])
    for _, group in pairs(VOLUMES) do
        AudioManager.SetVolume(group, AudioManager.GetSaveVolume(group), false)
    end
end

--- A row of buttons of which one is selected. `act` gets the number of the one that is tapped.
local function choose(group, template, labels, selected, act)
    for i, label in ipairs(labels) do
        local object = native.SceneObject.Instantiate(template, group.transform)
        object:SetActive(true)
        local button = object:GetComponent("XGUI::XButton")
        button.label, button.group = label, group
        button:SetSelected(i == selected, false)
        button.onClick:AddListener(function()
            button:SetSelected(true, false)
            act(i)
        end)
    end
end

local function slide(slider, group)
    slider.value = sound.volume(group)
    slider.onValueChanged:AddListener(function(value) sound.setVolume(group, value) end)
end

local function indexOf(list, wanted)
    for i, value in ipairs(list) do
        if value == wanted then
            return i
        end
    end
end

function settings.close()
    if view then
        views.close(view)
        view, settings.widgets = nil, nil
    end
end

function settings.open()
    views.open("GUI_Settings_View.prefab", function(opened, widgets)
        view, settings.widgets = opened, widgets
        local levels, rates = {}, {}
        for i = 1, LEVELS do
            levels[i] = get_lan(69 + i)
        end
        for i, rate in ipairs(RATES) do
            rates[i] = get_lan(75):format(rate)
        end
        choose(widgets.quality, widgets.option, levels, native.QualityManager.currentLevelInt, quality.choose)
        choose(widgets.rate, widgets.option, rates, indexOf(RATES, native.Clock.targetFrameRate), function(i)
            native.Clock.targetFrameRate = RATES[i]
            LocalPrefs.SetInt("rate", RATES[i])
        end)
        for name, group in pairs(VOLUMES) do
            slide(widgets[name], group)
        end
        widgets.overlay.isOn = isOverlayOn or false
        widgets.overlay.onValueChanged:AddListener(function(isOn)
            isOverlayOn = isOn
            native.XProfiler.ActivedProfiler(isOn)
        end)
        widgets.close.onClick:AddListener(settings.close)
        widgets.leave.onClick:AddListener(function()
            settings.close()
            settings.onLeave()
        end)
    end, settings.close)
end

return settings
