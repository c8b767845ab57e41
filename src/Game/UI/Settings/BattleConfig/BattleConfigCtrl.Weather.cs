/*
 * Builds the form's rows for time of day and weather, and writes each choice straight into the
 * config held by the weather manager. AddWeatherSection puts everything below the enabling toggle
 * into one region, whose content is rebuilt from the config. A change that affects which rows
 * exist goes through ChangeWeather, which saves and then rebuilds the region. Other changes go
 * through SaveWeather, which leaves the controls as they are. Calling AddWeatherSection again is
 * needed after ClearOptions, which drops the region.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

// Time of day and weather. All forms share these settings, and every change is saved.
public sealed partial class BattleConfigCtrl
{
    /// <summary>
    /// BuildRegion and InvalidateRegion must get the same key: an unknown key is ignored without an
    /// error, and the rows would stay outdated.
    /// </summary>
    private const string WeatherRegion = "weather-detail";

    /// <summary>The map selected in the form, if it offers maps.</summary>
    private MapData? _chosenMap;

    private static DynamicWeatherManager Weather => DynamicWeatherManager.Instance;

    /// <summary>Adds the settings for time of day and weather, or nothing in editions without dynamic weather.</summary>
    public void AddWeatherSection()
    {
        if (!Weather.IsSupported)
            return;

        DynamicWeatherConfig config = Weather.Config;
        AddSection("WeatherSection");
        // This toggle stands outside the region, so it outlives the rebuild that it triggers and
        // can bring the rows back.
        AddToggle("ChooseWeather", config.enabled, isOn => ChangeWeather(() => config.enabled = isOn));
        BuildRegion(WeatherRegion, () =>
        {
            if (!config.enabled)
                return;

            // The map is read while the region is built, so the hint follows a new choice of map
            // only after the next rebuild.
            if (_chosenMap is DIYMapData)
                AddText("WeatherBuiltMapHint");
            AddTimeRows(config);
            AddWeatherRows(config);
            AddWeatherPresets();
        });
    }

    private void AddTimeRows(DynamicWeatherConfig config)
    {
        AddBox("TimeOfDay");
        AddModeRow("TimeMode", config.timeMode, mode => config.timeMode = mode);
        if (config.timeMode == TimeSettingMode.Preset)
        {
            AddToggle("RandomTime", config.randomTimePreset, isOn => ChangeWeather(() => config.randomTimePreset = isOn));
            if (config.randomTimePreset)
                AddPool<TimePreset>(config.allowedTimePresets);
            else
                AddOneOf(config.timePreset, time => config.timePreset = time);
        }
        else if (config.timeMode == TimeSettingMode.Exact)
        {
            // Save without a rebuild, which would replace the slider while the player drags it.
            // The ranges run from 0:00 to 23:59.
            AddSlider("ExactHour", config.exactHour, 0, 23, wholeNumbers: true, hour => SaveWeather(() => config.exactHour = (int)hour));
            AddSlider("ExactMinute", config.exactMinute, 0, 59, wholeNumbers: true, minute => SaveWeather(() => config.exactMinute = (int)minute));
        }

        // Offer no switch for the system time, which always advances.
        if (config.timeMode != TimeSettingMode.SystemTime)
            AddToggle("DynamicTime", config.dynamicTime, isOn => SaveWeather(() => config.dynamicTime = isOn));
    }

    private void AddWeatherRows(DynamicWeatherConfig config)
    {
        AddBox("DW_Weather");
        AddModeRow("WeatherMode", config.weatherMode, mode => config.weatherMode = mode);
        if (config.weatherMode == WeatherSettingMode.Specific)
            AddOneOf(config.specificWeather, weather => config.specificWeather = weather);
        else if (config.weatherMode == WeatherSettingMode.RandomFromPool)
            AddPool<WeatherAPI>(config.allowedWeathers);
    }

    private void AddWeatherPresets()
    {
        AddBox("SavedPresets");
        Panel list = AddEmbeddedContainer("weather-presets");
        foreach (DynamicWeatherConfig preset in Weather.Presets)
        {
            Control row = GetTemplate("tpl-bc-save")!.CloneInto(list);
            row.Part<TextBlock>("name").Text = preset.presetName;
            // A preset can bring other modes, and with them other rows, so loading needs the
            // rebuild too.
            row.Part<Button>("load").Click += (_, _) => ChangeWeather(() => Weather.ApplyPreset(preset));
            row.Part<Button>("delete").Click += (_, _) => Dialog.AskDelete(preset.presetName, () => ChangeWeather(() => Weather.RemovePreset(preset)));
        }

        AddButton("SaveWeather", "Save", () => Dialog.AskName("SaveTitle", "", name => ChangeWeather(() => Weather.SaveAsPreset(name))));
    }

    /// <summary>Adds a choice on which other rows depend.</summary>
    private void AddModeRow<T>(string label, T mode, Action<T> choose) where T : struct, Enum
    {
        T[] modes = Enum.GetValues<T>();
        // A stored value that the enum does not define gives index -1, which is raised to 0: the
        // first mode is shown, but the config keeps its value until the player chooses.
        AddOptionToggle(label, [.. modes.Select(KeyOf)], Math.Max(0, Array.IndexOf(modes, mode)), index => ChangeWeather(() => choose(modes[index])));
    }

    private void AddOneOf<T>(T chosen, Action<T> choose) where T : struct, Enum
    {
        T[] all = Enum.GetValues<T>();
        AddRadioGroup([.. all.Select(static one => LocalizationManager.Get(KeyOf(one)))], Array.IndexOf(all, chosen), index => SaveWeather(() => choose(all[index])));
    }

    /// <summary>Adds checkboxes for the times or weathers from which the game chooses at random.</summary>
    private void AddPool<T>(List<int> pool) where T : struct, Enum
    {
        AddText("WeatherPoolHint");
        var list = (Panel)Add("tpl-bc-choices");
        foreach (T one in Enum.GetValues<T>())
        {
            // Unboxing to int works only for enums whose underlying type is int; another one would
            // throw here.
            int number = (int)(object)one;
            Button choice = AddChoice(list, LocalizationManager.Get(KeyOf(one)));
            choice.Classes.Set(SelectedClass, pool.Contains(number));
            choice.Click += (_, _) => SaveWeather(() =>
            {
                // RemoveAll returns 0 if the number was absent, and only then is it added. With a
                // pool of 2 and 5, a click on 5 leaves 2, and the next click adds 5 again.
                if (pool.RemoveAll(other => other == number) == 0)
                    pool.Add(number);
                choice.Classes.Set(SelectedClass, pool.Contains(number));
            });
        }
    }

    /// <summary>
    /// Builds the text key from the enum's type and the value's name: TimeSettingMode.Exact gives
    /// DW_TimeMode_Exact. Types without an arm of their own get the weather prefix, so a new enum
    /// needs its own arm.
    /// </summary>
    private static string KeyOf<T>(T value) where T : struct, Enum => value switch
    {
        TimeSettingMode => $"DW_TimeMode_{value}",
        TimePreset => $"DW_Time_{value}",
        WeatherSettingMode => $"DW_WeatherMode_{value}",
        _ => $"DW_Weather_{value}"
    };

    private static void SaveWeather(Action change)
    {
        change();
        Weather.SaveConfig();
    }

    /// <summary>Saves a change that adds or removes other rows.</summary>
    private void ChangeWeather(Action change)
    {
        // Change the config first, since the rebuild reads it to decide which rows to add.
        SaveWeather(change);
        InvalidateRegion(WeatherRegion);
    }
}
