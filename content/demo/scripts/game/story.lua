-- Stories: loads one, shows what its people say, and puts everything back when it is over.
local views = require("game.views")

local story = {}

-- What timelines may tell the scripts, by name. The client looks the names up here.
EventDefine = { DO_ACTION = 1, TALK = 2, GREET = 3, FINISH_TOTALTIMELINE = 4 }
local hear = {} -- by the number of the event
Dispatcher = {
    dispatchEvent = function(event, data)
        if hear[event] then
            hear[event](data.actionCode)
        end
    end,
}

-- Who says what at each stop of "pavilion.asset": ids of texts.
local LINES = { { 13, 14 }, { 15, 16 }, { 13, 17 } }

--- Plays the story at the pavilion. `done` is called when it is over or was skipped.
function story.play(done)
    local holder = native.SceneObject("story")
    local stage, view = holder:AddComponent("StoryComponent"), nil

    local function finish()
        hear = {}
        views.close(view)
        stage:Destory()
        done()
    end

    stage.onComplete = function()
        if stage.error ~= "" then
            print_war("No story: " .. stage.error)
            return done()
        end
        local play = stage.curObj:GetComponent("XStoryAvatarSimpleControl")
        views.open("GUI_Story_View.prefab", function(opened, widgets)
            view, story.widgets = opened, widgets
            widgets.panel:SetActive(false)
            stage:ActiveStoryGameObject()
            play:StartPlayableDirector()

            local answer = stage.curObj:GetComponent("StoryActionControl")
            local waiting
            hear[EventDefine.TALK] = function(code)
                local who, line = table.unpack(LINES[code])
                waiting = code
                widgets.panel:SetActive(true)
                widgets.who.text, widgets.line.text = get_lan(who), get_lan(line)
                print_info("The story says line " .. code)
            end
            hear[EventDefine.GREET] = function()
                stage.curObj.transform:Find("Healer"):GetComponent("AnimationController"):SetTrigger("greetTrigger")
            end
            hear[EventDefine.FINISH_TOTALTIMELINE] = finish
            widgets.next.onClick:AddListener(function()
                if waiting then
                    widgets.panel:SetActive(false)
                    answer:ActionFinish(waiting)
                    waiting = nil
                end
            end)
            widgets.skip.onClick:AddListener(function()
                answer:SendBreakMsg()
                finish()
            end)
        end)
    end
    stage:LoadAsset("pavilion_story.prefab")
end

return story
