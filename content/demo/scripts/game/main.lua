-- The game from the moment when all is loaded: log in, enter the game server, open the scene.
local bag = require("game.bag")
local chat = require("game.chat")
local quality = require("game.quality")
local session = require("game.session")
local settings = require("game.settings")
local sound = require("game.sound")
local connection = require("game.connection")
local login = require("game.login")
local valley = require("game.valley")
local wardrobe = require("game.wardrobe")

local main = {}

local function enter(account)
    local function greet()
        connection.call("IEcho", "echo", get_lan(10):format(account), function(answer)
            print_info("The game server answers " .. answer)
            bag.start()
            chat.start()
            wardrobe.open(account, function(looks)
                login.say(get_lan(8))
                valley.open(looks, account, answer, function()
                    login.close()
                    quality.start()
                end)
            end)
        end)
    end
    login.say(get_lan(4))
    connection.enter(account, greet, function()
        login.say(get_lan(6))
    end)
end

--- Back to the login screen, as if the game had just begun.
function settings.onLeave()
    session.stop()
    bag.close()
    chat.close()
    connection.leave()
    valley.close()
    login.open(enter)
    print_info("Logged out")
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
    sound.start()
    settings.start()
    login.open(enter)
    if words.tour then
        require("game.tour").start(login.button, valley, words)
    elseif words.services then
        require("game.services").start()
    end
end

main.main_editor = main.main

return main
