-- Stories: loads one, shows what its people say, and puts everything back when it is over.
local looks = require("game.looks")
local routines = require("game.routines")
local sky = require("game.sky")
local views = require("game.views")
local world = require("game.world")

local story = {}

local BODY = 0 -- a part of the story's people

-- What timelines may tell the scripts, by name. The client looks the names up here.
EventDefine = { DO_ACTION = 1, TALK = 2, TAP = 3, FINISH_TOTALTIMELINE = 4 }
local hear = {} -- by the number of the event
Dispatcher = {
    dispatchEvent = function(event, data)
        if hear[event] then
            hear[event](data.actionCode)
        end
    end,
}

-- Who says what at each stop of "pavilion.asset": ids of texts.
local LINES = { { 13, 14 }, { 15, 16 }, { 13, 17 }, { 15, 20 } }

--- Both turn their heads to whoever watches.
local function lookAt(target, timeline)
    for i = 0, 1 do
        local clip = timeline.tracks[i].clips[0].asset
        clip:AddHeadLock()
        local look = clip.m_control.Avatar:GetPart(0).headLookController
        look.lookTarget, look.angleRange, look.enabled = target, 180, true
    end
end

--- The story's main character is the player. `done` is called once all is there to wear.
local function dress(play, done)
    local body, hair = looks.read(world.looks(world.number()))
    play:GetPart(BODY, body .. "_skl.prefab", body .. "_skin.prefab", body .. "_lian_skin.prefab",
        hair .. "_tou_skin.prefab")
    native.TimerManager.AddCoroutine(play:ChangePart(done))
end

--- Plays a dialogue. Its people are put together anew, so the player's colours come again as well.
local function talk(play, number)
    local _, _, dyes, shade = looks.read(world.looks(world.number()))
    play:NextTalk(number, "")
    play:Skin_SetBodyColors(table.unpack(dyes))
    play:Skin_SetHairColor(shade)
end

--- Plays the story at the pavilion. `ready` is called when it begins, and `done` when it is over or was skipped.
function story.play(done, ready)
    local holder = native.SceneObject("story")
    local stage = holder:AddComponent("StoryComponent")
    local view, play, answer
    local isOver = false
    story.line = nil

    local function finish()
        if isOver then
            return -- tapped twice
        end
        isOver, hear = true, {}
        sky.evening(false, function()
            views.close(view)
            stage:Destory()
            done()
        end)
    end

    local function skip()
        if answer then
            answer:SendBreakMsg()
        end
        finish()
    end

    local function begin(widgets)
        story.widgets = widgets
        ready()
        stage:ActiveStoryGameObject()
        talk(play, 1)
        answer = stage.curObj:GetComponent("StoryActionControl")

        local waiting
        hear[EventDefine.TALK] = function(code)
            local who, line = table.unpack(LINES[code])
            waiting, story.line = code, code
            widgets.panel:SetActive(true)
            widgets.who.text, widgets.line.text, widgets.more.text = get_lan(who), get_lan(line), get_lan(170)
            print_info(("The story says line %d"):format(code))
        end
        local tap = stage.curObj.transform:Find("Camera/Tap"):GetComponent("XSQteStory")
        hear[EventDefine.TAP] = function()
            widgets.panel:SetActive(true)
            widgets.who.text, widgets.line.text, widgets.more.text = "", get_lan(19), ""
            print_info("The story asks for a tap")
        end
        local isAnswered = false
        routines.start(function() -- a player who was away meanwhile is asked once more, as soon as time goes on
            local wasAway = false
            while not isAnswered and not native.util.isNull(tap) do
                local isAway = native.Application.paused
                tap.enabled = not isAway and not wasAway
                wasAway = isAway
                coroutine.yield()
            end
        end)
        tap.onQteCallBack = function(isInTime)
            isAnswered = true
            widgets.line.text = get_lan(isInTime and 171 or 172)
            if isInTime then
                stage.curObj.transform:Find("Healer"):GetComponent("AnimationController"):SetTrigger("greetTrigger")
            end
            print_info(isInTime and "The tap came in time" or "The tap came too late")
        end
        hear[EventDefine.FINISH_TOTALTIMELINE] = function()
            hear[EventDefine.FINISH_TOTALTIMELINE] = finish
            talk(play, 2)
            lookAt(stage.curObj.transform:Find("Camera"), stage.curObj:GetComponent("TimelinePlayer").timeline)
        end
        widgets.next.onClick:AddListener(function()
            if waiting then
                widgets.panel:SetActive(false)
                answer:ActionFinish(waiting)
                waiting = nil
            end
        end)
        widgets.skip.onClick:AddListener(skip)
    end

    stage.onComplete = function()
        if stage.error ~= "" then
            print_war("No story: " .. stage.error)
            stage:Destory()
            return done()
        end
        play = stage.curObj:GetComponent("XStoryAvatarSimpleControl")
        dress(play, function()
            views.open("GUI_Story_View.prefab", function(opened, widgets)
                view = opened
                view:SetActive(false)
                widgets.panel:SetActive(false)
                sky.evening(true, function()
                    if not isOver then
                        view:SetActive(true)
                        begin(widgets)
                    end
                end)
            end, skip)
        end)
    end
    stage:LoadAsset("pavilion_story.prefab")
end

return story
