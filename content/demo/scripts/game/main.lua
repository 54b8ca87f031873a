-- The game from the moment when all is loaded: log in, enter the game server, open the scene.
local bag = require("game.bag")
local chat = require("game.chat")
local help = require("game.help")
local quality = require("game.quality")
local question = require("game.question")
local routines = require("game.routines")
local session = require("game.session")
local settings = require("game.settings")
local sound = require("game.sound")
local connection = require("game.connection")
local login = require("game.login")
local valley = require("game.valley")
local views = require("game.views")
local wardrobe = require("game.wardrobe")

local main = {}
local leave

local PATIENCE = 5 -- seconds until the login screen offers a way back

local look -- of the player; none until it was chosen
local isEntering = false -- from the login on, as long as the player stays

--- `account` goes into the valley, and chooses how to look before, unless that is done.
local function enter(account)
    if isEntering then
        return -- on a slow line the login button was tapped again
    end
    isEntering = true
    session.run(function()
        routines.wait(PATIENCE)
        login.offerBack(leave)
    end)
    local function open(answer)
        local function say(percent)
            login.say(get_lan(8):format(percent))
        end
        say(0)
        valley.open(look, account, answer, say, login.close, leave)
    end
    local function greet()
        connection.call("IEcho", "echo", get_lan(10):format(account), function(answer)
            print_info("The game server answers " .. answer)
            bag.start()
            chat.start()
            if look then
                return open(answer)
            end
            wardrobe.open(account, function(chosen)
                look = chosen
                open(answer)
            end, leave)
        end)
    end
    login.say(get_lan(4))
    connection.enter(account, greet, function()
        isEntering = false
        session.stop()
        login.offerBack()
        login.say(get_lan(6))
    end)
end

--- Back to the login screen, as if the game had just begun. `done` is called there, if it is given.
function leave(done)
    login.open(enter, function()
        session.stop()
        question.forget()
        chat.stop()
        for _, window in ipairs({ bag, help, settings, wardrobe }) do
            window.close()
        end
        connection.leave()
        valley.close()
        isEntering = false
        if done then
            done()
        end
    end)
end

--- A race or a story is played to its end first.
local function inTheValley(act)
    session.run(function()
        while valley.view and not valley.view.activeSelf do
            coroutine.yield()
        end
        act()
    end)
end

function settings.onLeave()
    inTheValley(function()
        look = nil
        leave()
        print_info("Logged out")
    end)
end

--- The platform has logged the player out, or wants another account.
function native.GameSdkProxy.instance.onLogoutEvent()
    if isEntering then
        settings.onLeave()
    end
end

--- The player goes on as before, or begins anew.
function connection.onLost()
    local account = connection.account
    inTheValley(function()
        question.ask({ 5, 41, 42, 43 }, function()
            leave(function() enter(account) end)
        end, settings.onLeave)
    end)
end

function main.main()
    local words = {}
    for _, word in pairs(native.Device.commandLine) do
        words[word] = true
    end
    if words.gallery then
        return require("game.gallery").open(words.tour)
    end
    require("game.framework.Context") -- for the developers' overlay
    views.start()
    sound.start()
    settings.start()
    quality.prepare()
    login.open(enter)
    if words.tour then
        require("game.tour").start(login.button, valley, words)
    elseif words.services then
        require("game.services").start()
    end
end

main.main_editor = main.main

return main
