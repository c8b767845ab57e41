/*
 * Leads a long run from the garage into a running battle. Enter clicks the card of a mode and then
 * branches by the mode that became active: a script's own start button, a campaign's editor, or
 * the plain battle form. With ChangesSettings, the weather, vehicle queues, rules, sliders, mode
 * and map are drawn from _whim; without it, the mode follows from _battles, which Play raises
 * after each battle. Enter returns once the form is closed and no scene is loading, so that Play
 * finds the battle under way.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.LongRuns;

// The random choices between the garage and the battlefield.
internal sealed partial class LongRun
{
    /// <summary>Sliders with a higher maximum, such as that for the score to win, are not changed at random.</summary>
    private const int MaxCount = 50;

    /// <summary>Titles of cards that do not lead to an offline battle.</summary>
    private static readonly string[] NoBattles = ["TankWorkshop", "MapWorkshop", "OnlineBattle"];

    /// <summary>Settings groups of the modes that can take their vehicles from a queue, with the keys that are set there.</summary>
    private static readonly (string Group, string Strategy, string[] Queues)[] Queues =
    [
        ("capturezone", "StrategyType", ["QueueGuid"]), ("skirmish", "StrategyType", ["QueueGuid"]), ("ffa", "BotStrategyType", ["BotQueueGuid"]),
        ("warzone", "StrategyType", ["QueueGuid", "FriendQueueGuid"])
    ];

    /// <summary>Modes that are still to be played in this round.</summary>
    private readonly List<int> _modesToCome = [];

    private void Enter()
    {
        if (ChangesSettings)
        {
            ChooseWeather();
            ChooseUnits();
        }

        Game.Click(Game.View<GaragePanel_ViewBinding>().StartBattleButton);
        ModeSelectPanel_ViewBinding modes = Game.View<ModeSelectPanel_ViewBinding>();
        if (ChangesSettings)
            Game.Click(_whim.Pick([modes.ModuleBasedButton, modes.HybridBasedButton, modes.HealthBasedButton]));
        // A card is recognised by its title in the current language, so the keys are translated
        // before they are compared.
        Control[] battles = [.. modes.CardGrid.Children.Where(static card => !Array.Exists(NoBattles, key => card.Part<TextBlock>("card-title").Text == LocalizationManager.Get(key)))];
        Game.ScrollAndClick(battles[NextMode(battles.Length)]);
        Game.RunUntil(() => GameModeManager.HasActiveGameMode, atMostSeconds: 5);
        switch (GameModeManager.Instance.GetGameMode())
        {
            case LuaGameMode:
                BeginScript();
                break;
            case HistoricalGameMode campaign:
                BeginCampaign(campaign);
                break;
            default:
                Game.RunUntil(static () => IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
                // Without random settings, the remainder of _battles picks the mode and the
                // quotient picks the map. With 8 cards, battle 19 plays card 3 in round 2, so each
                // pass through the modes moves on to the next map.
                FillForm(Game.View<BattleConfig_ViewBinding>(), round: _battles / battles.Length);
                break;
        }

        Game.RunUntil(static () => !IsShown(UDocUIEnum.BATTLE_CONFIG) && !AssetBundleManager.IsLoadingScene, LoadTimeout);
    }

    private int NextMode(int count)
    {
        if (!ChangesSettings)
            return _battles % count;

        // Works like drawing cards from a pack: every index comes up once before the pack is
        // refilled. With 3 modes, a first pick of 1 leaves 0 and 2 for the next two battles. The
        // indexes stay valid only while the count is the same from battle to battle.
        if (_modesToCome.Count == 0)
            _modesToCome.AddRange(Enumerable.Range(0, count));
        int mode = _whim.Pick(_modesToCome);
        _modesToCome.Remove(mode);
        return mode;
    }

    private void ChooseWeather()
    {
        DynamicWeatherConfig weather = DynamicWeatherManager.Instance.Config;
        weather.enabled = _whim.Chance(0.8f);
        weather.timePreset = _whim.Pick(Enum.GetValues<TimePreset>());
        weather.specificWeather = _whim.Pick(Enum.GetValues<WeatherAPI>());
        weather.dynamicTime = _whim.Chance(0.3f);
        DynamicWeatherManager.Instance.SaveConfig();
    }

    /// <summary>Sets each mode that has queues to a queue of mixed units or to vehicles by rank, at random.</summary>
    private void ChooseUnits()
    {
        var mixed = new ClientUserVehicleQueue
        {
            queueName = nameof(LongRun),
            vehicleGuids =
            [
                _whim.Pick(Roster.Boats), _whim.Pick(Roster.Mechs), _whim.Pick(Roster.Wheeled), _whim.Pick(Roster.Aircraft), _whim.Pick(Roster.Aircraft),
                _whim.Pick(Roster.Soldiers), .. Enumerable.Range(0, 4).Select(_ => _whim.Pick(Roster.Tracked).GetLoadGUID())
            ]
        };
        // The queue needs its GUID before the settings below can refer to it.
        mixed.EnsureGuid();
        foreach (List<ClientUserVehicleQueue> queues in (List<ClientUserVehicleQueue>[])[CommonDataManager.Instance.GetRoomPresetQueues(), CommonDataManager.Instance.GetWarZoneQueues()])
        {
            // Removes the queue of the previous battle by its name. Otherwise both lists would
            // grow with each battle, and that would look like a leak.
            queues.RemoveAll(static queue => queue.queueName == nameof(LongRun));
            queues.Add(mixed);
        }

        foreach ((string group, string strategy, string[] names) in Queues)
        {
            BattleSteps.Choose(group, (strategy, _whim.Chance(0.5f) ? 1 : 0));
            foreach (string name in names)
            {
                // The GUID is stored whichever strategy was drawn, under two groups for each name.
                // For "warzone" that makes four entries: QueueGuid and FriendQueueGuid, each in
                // "warzone_queue" and "warzone_queue__0".
                StorageAPI.SetStringValue($"{group}_queue", name, mixed.guid);
                StorageAPI.SetStringValue($"{group}_queue__0", name, mixed.guid);
            }
        }
    }

    private void FillForm(BattleConfig_ViewBinding form, int round)
    {
        Control[] rows = [.. form.ContentContainer.GetLogicalDescendants().OfType<Control>()];
        // The filter runs while the sliders are being moved, so each one is checked for visibility
        // just before its turn. Squaring the random value favours low settings: 0.5 gives -0.25,
        // and only values above about 0.71 give a positive position.
        foreach (SliderField slider in rows.OfType<SliderField>().Where(slider => ChangesSettings && slider.Maximum <= MaxCount && Game.IsSeen(slider) && _whim.Chance(0.3f)))
            Game.Slide(slider, _whim.Value() * _whim.Value() - 0.5f);

        Control[] maps = [.. rows.OfType<Icon>().Where(static icon => icon.Name == "picture")];
        // The remainder starts again at the first map when the rounds outnumber the maps; a form
        // without maps would fail here.
        Control map = ChangesSettings ? _whim.Pick(maps) : maps[round % maps.Length];
        Game.Run(0.1f);
        map.BringIntoView();
        Game.Click(map);

        // Not every rank has vehicles, so allow all ranks.
        if (!form.ConfirmButton.IsEnabled)
        {
            // Rank sliders are found by their range and taken in pairs: an even index goes to the
            // lower end and an odd one to the upper end, which opens the whole span.
            foreach ((int i, SliderField slider) in rows.OfType<SliderField>().Where(static slider => (slider.Minimum, slider.Maximum) == (VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank)).Index())
                Game.Slide(slider, i % 2 == 0 ? -1 : 1);
        }

        Game.Click(form.ConfirmButton);
    }

    private void BeginScript()
    {
        Control options = ((GameMainPanel_UIViewResource)Game.Screen<GameMainUICtrl>().ViewResource).customOption;
        Game.RunUntil(() => options.IsEffectivelyVisible, atMostSeconds: 5);
        Game.Run(0.2f);
        // Single throws unless exactly one button has this text, so a changed script menu fails
        // here and not in a later wait.
        Game.ScrollAndClick(options.GetVisualDescendants().OfType<Button>().Single(static button => button.Content as string == LocalizationManager.Get("StartBattle")));
    }

    /// <summary>Starts one of the game's own campaigns from the editor.</summary>
    private void BeginCampaign(HistoricalGameMode mode)
    {
        Game.RunUntil(static () => IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        FillForm(Game.View<BattleConfig_ViewBinding>(), round: 0);
        WaitForEditor();
        mode.LoadPreset(_whim.Pick(ExampleCampaigns.Load()));
        // The editor has to be ready twice: before the preset is loaded into it, and again before
        // the battle starts from what was loaded.
        WaitForEditor();
        Game.StartBattle(mode);

        void WaitForEditor() => Game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor && IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), LoadTimeout);
    }
}
