using System.Text.RegularExpressions;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.OB;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.LongRuns;

/// <summary>Monkey testing: opens a screen, sends random input, and then looks for the way back to the garage.</summary>
internal sealed partial class MonkeyTester : IDisposable
{
    private const float LoadTimeout = 120;
    private const int MaxTriesHome = 80;

    /// <summary>
    /// Errors that random input may cause: the paint editors without a GPU or with an invalid skin name, and the vehicle workshop after a wrong
    /// paste, a model without a file or a click on a pile of parts.
    /// </summary>
    private static readonly string[] Ordinary =
    [
        "cannot be read back from the graphics card", "is no name of a single file or folder", "Type mismatch during deserialization.", "Failed to import mesh from path",
        "Vehicle workshop scene pick filled its"
    ];

    /// <summary>Each mode that begins with a form opens one of these screens after it.</summary>
    private static readonly UDocUIEnum[] Battle = [UDocUIEnum.GAME_MODE_PANEL, UDocUIEnum.HISTORICAL_GAME_MODE, UDocUIEnum.COMMANDER_RTS_PANEL];

    private readonly Rand _whim;
    private readonly MonkeyInput _hands;
    private readonly List<string> _faults = [];
    private int _heard;

    public MonkeyTester(ulong seed)
    {
        _whim = new Rand(~seed);
        Game = GarageVisit.Begin(seed: seed);
        _hands = new MonkeyInput(Game, _whim);
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        Places = new OrderedDictionary<string, Action>
        {
            ["garage"] = static () => { },
            ["profile"] = static () => Open(UDocUIEnum.AVATAR_PANEL),
            ["settings"] = static () => Open(UDocUIEnum.GAME_SETTING_PANEL),
            ["vehicles"] = static () => Open(UDocUIEnum.TECH_TREE_PANEL),
            ["crew"] = static () => Open(UDocUIEnum.CREW_PANEL),
            ["modes"] = static () => Open(UDocUIEnum.MODE_SELECT_PANEL),
            ["mods"] = static () => Open(UDocUIEnum.MOD_HUB),
            ["replays"] = static () => Open(UDocUIEnum.REPLAY_PANEL),
            ["console"] = static () => GameLogOverlayCtrl.SetDebugLog(isOn: true),
            ["touch buttons"] = static () => UIManager.Instance.ShowUI(UIEnum.HUD_CUSTOMIZE_UI),
            ["bans"] = static () => UIManager.Instance.ShowGameComponentUI<BanPickUICtrl>(UIEnum.BANPICK_UI, static screen => screen.InitBanPickInfo([], vehicleList: null)),
            ["ammunition"] = () => Press(Hall.AmmunitionButton),
            ["equipment"] = () => PressEntry("is3", "equipment"),
            ["sights"] = () => PressEntry("is3", "sight"),
            ["armour"] = () => PressEntry("is3", "inspect_armor"),
            ["data"] = () => PressEntry("is3", "data"),
            ["paint"] = () => PressEntry("is3", "camouflage"),
            ["decals"] = () => PressEntry("is3", "decal"),
            ["gun marks"] = () => PressEntry("is3", "gun_mark"),
            ["soldier's weapons"] = () => PressEntry("brandt", "weapon_preset"),
            ["soldier's hands"] = () => PressEntry("brandt", "weapon_slot"),
            ["commander"] = static () => GameModeManager.Instance.StartGameMode(new ShowcaseGameMode()),
            ["vehicle workshop"] = static () => GameModeManager.Instance.StartGameMode(new VehicleDIYGameMode()),
            ["map workshop"] = static () => GameModeManager.Instance.StartGameMode(new MapDIYGameMode()),
            ["campaign"] = () => Fight(static () => new HistoricalGameMode()),
            ["skirmish"] = () => Fight(static () => new TotalWarGameMode()),
            ["zones"] = () => Fight(static () => new CaptureZoneGameMode()),
            ["war zone"] = () => Fight(static () => new WarZoneGameMode()),
            ["all against all"] = () => Fight(static () => new FreeForAllGameMode()),
            ["blitz"] = () => Fight(static () => new NvsNGameMode()),
            ["waves"] = () => Fight(static () => new RoguelikeGameMode()),
            ["play field"] = () => Fight(static () => new PlayFieldGameMode()),
            ["play field's editor"] = ArrangePlayField,
            ["radar"] = DriveRadar,
            ["death"] = Die,
            ["free camera"] = LoseLastSortie,
            ["commander's battle"] = () => Fight(static () => new CommanderGameMode()),
            ["observer"] = Observe,
            ["replay"] = WatchReplay
        };
    }

    public HeadlessGame Game { get; }

    /// <summary>Screens and modes, each with the action that opens it.</summary>
    public OrderedDictionary<string, Action> Places { get; }

    /// <summary>The screens that have been seen.</summary>
    public SortedSet<string> Seen { get; } = [];

    /// <summary>Errors, and screens without a way back.</summary>
    public IReadOnlyList<string> Faults => _faults;

    private static bool IsLoading => AssetBundleManager.IsLoadingScene || UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL);

    private GaragePanel_ViewBinding Hall => Game.View<GaragePanel_ViewBinding>();

    private bool IsHome => GarageManager.Instance.inGarage.Get() && !GameModeManager.HasActiveGameMode && !IsLoading &&
        UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL) && MonkeyInput.IsWithinReach(Game, Hall.StartBattleButton);

    /// <summary>Opens a screen from the garage, sends random input for some seconds, and returns.</summary>
    /// <returns>False if there is no way back.</returns>
    public bool Visit(string place, float seconds)
    {
        Places[place]();
        Look(place);
        for (double end = Game.Host.Now + seconds; Game.Host.Now < end;)
        {
            _hands.Act();
            Look(place);
        }

        _hands.LetGoOfAll();
        bool isHome = GoHome();
        Look(place);
        if (!isHome)
            _faults.Add($"{place}: no way back from {string.Join(", ", Shown())}. Above all lies {_hands.OnTop}. {_hands.Latest}");
        return isHome;
    }

    public void Dispose() => Game.Dispose();

    private static void Open(UDocUIEnum screen) => UDocUIManager.Instance.ShowGameComponentUI(screen);

    private static void Press(Control button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    private static IEnumerable<string> Shown() =>
    [
        .. UDocUIManager.Instance.TypeMapping.Keys.Where(UDocUIManager.Instance.IsUIShown).Select(static screen => $"{screen}"),
        .. UIManager.Instance.TypeMapping.Where(static screen => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components)
            .Any(part => part.GetType() == screen.Value && ((CanvasGameComponent)part).IsShown)).Select(static screen => $"{screen.Key}")
    ];

    private void Look(string place)
    {
        Seen.UnionWith(Shown());
        IReadOnlyList<string> errors = Game.Errors;
        for (; _heard < errors.Count; _heard++)
        {
            if (!Array.Exists(Ordinary, errors[_heard].Contains))
                _faults.Add($"{place}: {errors[_heard]}\n    after {_hands.Latest}");
        }
    }

    /// <summary>Returns like a player: by the back key, or a button that looks like an exit.</summary>
    private bool GoHome()
    {
        for (int i = 0; i < MaxTriesHome; i++)
        {
            // The player can move the screenshot button anywhere, even onto the button that starts a battle.
            if (GarageManager.Instance.inGarage.Get() && ScreenshotModeManager.Instance.IsButtonEnabled)
                ScreenshotModeManager.Instance.SetButtonEnabled(false);
            if (IsHome)
                return true;

            // A screen or dialog that has just opened ignores input at first.
            Game.WaitUntilClickable();
            if (IsLoading)
                Game.RunUntil(static () => !IsLoading, LoadTimeout);
            else if (_whim.Chance(0.5f) && MonkeyInput.Offered(Game).Where(static control => control is Button && WayOut().IsMatch(control.Name ?? "")).ToArray() is { Length: > 0 } exits)
                _hands.Click(_whim.Pick(exits));
            else
                _hands.Press(Key.Escape);
            Game.Run(0.5f);
        }

        return false;
    }

    /// <summary>Presses an entry of the garage's menu, for a certain unit.</summary>
    private void PressEntry(string unit, string entry)
    {
        // While a vehicle loads, the garage ignores requests for another.
        Game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, LoadTimeout);
        GarageManager.Instance.LoadVehicle(TestField.Info(unit));
        Game.RunUntil(() => GarageManager.Instance.GetVehicle() is { IsLoaded: true } loaded && loaded.VehicleInfo == TestField.Info(unit), LoadTimeout);
        Press(Hall.root.GetLogicalDescendants().OfType<Button>().Single(button => button.Tag as string == entry));
        Game.Run(0.5f);
    }

    /// <summary>First plays with the form alone, and then starts the battle.</summary>
    private void Fight(Func<BaseGameMode> make)
    {
        Game.OpenForm(make());
        for (int i = _whim.Range(0, 20); i > 0; i--)
            _hands.Act();
        _hands.LetGoOfAll();
        if (!GoHome())
            return;

        Begin(make(), _whim.Pick(VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false)));
    }

    private void Begin(BaseGameMode mode, VehicleInfo unit)
    {
        PlayerGameData.SelectedVehicleInfo = unit;

        // Random input may have banned every vehicle that bots could drive, or saved ranks in a preset without vehicles. Then no battle begins.
        CommonDataManager.Instance.GetBPVehicleList().Clear();
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = EToggleOption.closed;
        BattleConfig_ViewBinding form = Game.OpenForm(mode);
        Game.Run(0.2f);
        for (int i = 0; i < 5 && MonkeyInput.IsWithinReach(Game, form.ConfirmButton); i++)
        {
            Game.Click(form.ConfirmButton);
            Game.Run(0.5f);
        }

        // Random input may also have chosen a queue without a usable vehicle.
        if (BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG) && form.ContentContainer.GetLogicalDescendants().OfType<TextBlock>()
            .FirstOrDefault(static label => label.Name == "label" && label.Text == LocalizationManager.Get("VehicleMode")) is { } row)
        {
            Game.ScrollAndClick(row.GetLogicalParent<Control>()!.Part<Button>("next"));
            Game.Click(form.ConfirmButton);
        }

        Game.RunUntil(static () => !GameModeManager.HasActiveGameMode || !IsLoading && Array.Exists(Battle, BattleSteps.IsShown), LoadTimeout);
        Game.Run(0.5f);
        if (BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) || BattleSteps.IsShown(UDocUIEnum.WARZONE_PANEL) || BattleSteps.IsShown(UDocUIEnum.CAPTURE_ZONE_PANEL))
            Game.Deploy();
    }

    /// <returns>False if the player has left the battle, or has lost the unit already.</returns>
    private bool HasUnit()
    {
        AbstractBattlePlayer? me = null;
        Game.RunUntil(() => !GameModeManager.HasActiveGameMode || GameModeManager.Instance.TryGetMainPlayer(out me) && me.IsAlive, LoadTimeout);
        Game.Run(0.5f);
        return me is { IsAlive: true };
    }

    private void ArrangePlayField()
    {
        Fight(static () => new PlayFieldGameMode());
        if (HasUnit())
            GameModeManager.Instance.GetGameMode()?.GetPlugin<PlayFieldEditorPlugin>()?.EnterEditor();
    }

    private void DriveRadar()
    {
        Begin(new PlayFieldGameMode(), TestField.Info("gepard"));
        HasUnit();
    }

    /// <summary>Loses the last vehicle of a battle: the player then flies around and watches the others.</summary>
    private void LoseLastSortie()
    {
        BattleSteps.Choose("nvn", ("FriendTankNum", 3), ("Sorties", 1));
        Begin(new NvsNGameMode(), TestField.Info("is3"));
        if (HasUnit())
            BattleSteps.Player.Kill();
        Game.RunUntil(static () => !GameModeManager.HasActiveGameMode || BattleSteps.IsShown(UDocUIEnum.FREE_CAMERA_PANEL), LoadTimeout);
    }

    /// <summary>Dies with a death replay.</summary>
    private void Die()
    {
        Fight(static () => new TotalWarGameMode());
        if (HasUnit() && BattleSteps.Players.Find(static other => other is { IsAlive: true, Vehicle: VehicleInitSystem } && other.GetTeam() != GameDataManager.PlayerTeam) is { } enemy)
            BattleSteps.Player.KillWithFilm(enemy);
    }

    private void Observe()
    {
        Fight(static () => new TotalWarGameMode());
        GameModeManager.AbandonVehicle();
        Game.Run(0.5f);
        OBService.Toggle();
    }

    private void WatchReplay()
    {
        if (ReplayRecordManager.GetReplayFiles().Find(static file => file.Length > 1000) is { } file)
            GameModeManager.Instance.StartGameMode(new ReplayPlaybackGameMode(file.FullName));
        Game.Run(0.5f);
        Game.RunUntil(static () => !IsLoading, LoadTimeout);
    }

    [GeneratedRegex("Exit|Back|Close|Cancel|Next|Leave|Skip|Confirm|Return|Quit", RegexOptions.IgnoreCase)]
    private static partial Regex WayOut();
}
