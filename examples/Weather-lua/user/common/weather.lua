-- A common script runs all the time, except in online battles. This one has two keys: F10 goes on to the next weather, and three hours
-- ahead; Home shows a panel in which both are set. Both keys are buttons on the key bar, too.
local M = Common()
M.modName = "Weather"
M.author = "Tarnhold"
M.description = "F10 changes the weather, Home shows its settings."

local GROUP = "ExampleWeather"   -- the profile keeps the settings under this name
local WEATHERS = { "ClearSky", "Cloudy2", "Foggy", "LightRain", "HeavyRain", "LightSnow", "Storm" }

local function apply()
  -- Weather and time can be changed only while dynamic weather is on.
  if not WeatherSystem.IsReady then
    UIAPI.ShowPopup("Switch on “Choose time and weather yourself” in the form of a skirmish, or of another mode of the game's own.", false)
    return
  end
  local hour = StorageAPI.GetNumberValue(GROUP, "Hour", 12)
  WeatherSystem.Instance:SetWeather(WeatherAPI[StorageAPI.GetStringValue(GROUP, "Weather", "ClearSky")], StorageAPI.GetNumberValue(GROUP, "Seconds", 5))
  WeatherSystem.Instance:SetTimeOfDay(math.floor(hour), 0)
  InformationUtil.SendInformation(StorageAPI.GetStringValue(GROUP, "Greeting", "Weather"), StorageAPI.GetStringValue(GROUP, "Weather", "ClearSky"))
end

local function set(key, value)
  if type(value) == "number" then StorageAPI.SetNumberValue(GROUP, key, value) else StorageAPI.SetStringValue(GROUP, key, value) end
  StorageAPI.SaveStorage()
end

local function goOn()
  local present = StorageAPI.GetStringValue(GROUP, "Weather", "ClearSky")
  for i, weather in ipairs(WEATHERS) do
    if weather == present then
      set("Weather", WEATHERS[i % #WEATHERS + 1])
      break
    end
  end
  set("Hour", (StorageAPI.GetNumberValue(GROUP, "Hour", 12) + 3) % 24)
  apply()
end

-- Every kind of row that the panel knows.
function M:ShowPanel(isShown)
  self.isShown = isShown
  CustomOptionUIAPI.ToggleUI(isShown)
  if not isShown then return end

  CustomOptionUIAPI.AddTitle("Weather")
  CustomOptionUIAPI.AddText("Changes at once, if the map has a living sky.")
  CustomOptionUIAPI.AddOption("Weather", StorageAPI.GetStringValue(GROUP, "Weather", "ClearSky"), WEATHERS, function(weather) set("Weather", weather) end)
  CustomOptionUIAPI.AddSlider("Hour", StorageAPI.GetNumberValue(GROUP, "Hour", 12), 0, 23, true, function(hour) set("Hour", hour) end)
  CustomOptionUIAPI.AddSlider("Seconds", StorageAPI.GetNumberValue(GROUP, "Seconds", 5), 0, 60, false, function(seconds) set("Seconds", seconds) end)
  CustomOptionUIAPI.AddInputField("Greeting", StorageAPI.GetStringValue(GROUP, "Greeting", "Weather"), function(text) set("Greeting", text) end)
  CustomOptionUIAPI.AddButton("", "Close", function()
    self:ShowPanel(false)
    apply()
  end)
end

function M:OnStarted()
  InputAPI.RegisterKeyInput("Next weather", "f10", goOn)
  InputAPI.RegisterKeyInput("Weather panel", "home", function() self:ShowPanel(not self.isShown) end)
end

return M
