using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using static Vantrel.Tests.GameMode.BattleRoad;

namespace Vantrel.Bench.Screens;

/// <summary>Takes a soldier from the garage into the play field in a window, and keeps pictures of his screens and of what his player sees.</summary>
internal sealed class SoldierPictures : Benchmark
{
    private string _folder = "";

    public override string Name => "on-foot";
    public override string Summary => "pictures of a soldier's screens and views (--to FOLDER, --language en, --only garage|battle, --touch yes)";

    private static VehicleInfo Brandt => Info("brandt");

    public override void Run(Options options)
    {
        UiToolkit.Start(() => new GameTheme());
        using var window = new GameWindow(new DisplayOptions("Tarnhold: on foot"));
        SceneHost.Current.Service<DisplayService>().Display.SetSize(new Int2(1280, 720));
        GameStart.Boot(new Edition { ClientType = EClientType.Definition });
        _folder = Directory.CreateDirectory(options.Text("--to") ?? "out/pictures").FullName;
        Task tour = TakeTour(options, window);
        window.Run();
        tour.GetAwaiter().GetResult();
    }

    private static T View<T>() where T : UdocUIViewResource => PlayerHands.OpenView<T>();
    private static VehicleInfo Info(string guid) => VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;
    private static void Press(Control button) => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));

    private static void Keys(InputEventKind what, params Key[] keys) =>
        Array.ForEach(keys, key => SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(what) { Code = (int)key }));

    private static async Task Until(Func<bool> isThere)
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromMinutes(2));
        await Frame.Until(isThere, patience.Token);
    }

    private static Task InTheGarage() => Until(() => IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true });

    private async Task TakeTour(Options options, GameWindow window)
    {
        try
        {
            await Until(() => GameRoot.IsValid && IsShown(UDocUIEnum.LOGIN_PANEL));
            Press(View<LoginPanel_ViewBinding>().OfflineLoginButton);
            await Until(() => AbstractStartUp.IsRuntimeLoaded);
            Press(View<LoginPanel_ViewBinding>().PlayButton);
            await InTheGarage();
            GameDataManager.isRemotePlay = options.Text("--touch") == "yes";
            LocalizationManager.ChangeLanguage(Enum.Parse<ELangOption>(options.Text("--language") ?? "en"));
            ArmyWeaponPreset preset = ArmyWeaponLoadoutManager.CreatePreset("Tank hunter", ArmyWeaponLoadoutManager.GetPresets()[0]);
            ArmyWeaponLoadoutManager.SetPresetWeapon(preset.guid, ArmyWeaponLoadoutManager.SecondarySlot, (WeaponInfo)Info("panzerschreck"));
            if (options.Text("--only") != "battle")
                await ShowGarage();
            if (options.Text("--only") != "garage")
                await ShowBattle();
        }
        finally
        {
            window.Close();
        }
    }

    private async Task ShowGarage()
    {
        GarageManager.Instance.LoadVehicle(Brandt);
        await InTheGarage();
        await Keep("garage", seconds: 2);
        ArmyWeaponXmlCtrl.Open((SoliderInfo)Brandt);
        await Keep("presets", seconds: 4);
        Press(View<ArmyWeaponPanel_ViewBinding>().CloseButton);

        GameModeManager.Instance.StartGameMode(new ArmyWeaponSlotGameMode((ArmyInitSystem)GarageManager.Instance.GetVehicle()!));
        await Until(() => IsShown(UDocUIEnum.ARMY_WEAPON_SLOT_PANEL));
        await Keep("editor");
        ArmyWeaponSlotPanel_ViewBinding editor = View<ArmyWeaponSlotPanel_ViewBinding>();
        Press(editor.SlotLeftHandButton);
        editor.SlotPosYField.Value -= 0.06f;
        Press(editor.SlotFocusButton);
        Press(editor.SlotSaveButton);
        await Keep("editor-saved");
        Press(editor.SlotExitButton);
        await InTheGarage();
    }

    private async Task ShowBattle()
    {
        PlayerGameData.SelectedVehicleInfo = Brandt;
        GameModeManager.Instance.StartGameMode(new PlayFieldGameMode());
        await Until(() => IsShown(UDocUIEnum.BATTLE_CONFIG));
        Press(View<BattleConfig_ViewBinding>().ConfirmButton);
        await Until(() => IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
        await Keep("pick", seconds: 2);
        Press(View<VehiclePickPanel_ViewBinding>().VPConfirmButton);
        await Until(() => Player.IsAlive);

        var soldier = (ArmyInitSystem)Player.Vehicle!;
        ArmyPlayerBehavior control = soldier.Entity!.Get<ArmyPlayerBehavior>()!;
        await Keep("start", seconds: 2);

        // Keys would bring back the layout for keys.
        if (GameDataManager.isRemotePlay)
            return;

        ArmyInitSystem[] enemies = [.. Roster.Soldiers[1..].Select((guid, i) => CreateVehicleUtility.CreateArmyBot(
            Info(guid), soldier.instance!.Transform.ToWorld(new Vector3(i * 1.6f - 2.6f, 0.3f, 4.5f + i % 2)), Turn.Euler(0, i * 70, 0), TeamManager.Team.blue, isAttack: false))];
        await Until(() => enemies.All(static enemy => enemy.IsLoaded));
        await Keep("hip", seconds: 0.2f);
        Array.ForEach(enemies, static enemy => enemy.basePawn!.OnDeadActionCalled(EDeadActionType.Normal));
        control.View!.Tick(new Vector2(0, -14));
        await Keep("corpses", seconds: 2.5f);
        control.View.Tick(new Vector2(0, 14));

        control.RequestToggleZoom();
        await Keep("aim");
        control.RequestToggleZoom();
        await Tap("x-ray", Key.I);
        await Tap("crouch", Key.C);
        Keys(InputEventKind.KeyDown, Key.W, Key.LeftShift);
        await Keep("sprint");
        Keys(InputEventKind.KeyUp, Key.W, Key.LeftShift);

        var houses = new List<Building>();
        Scene.Collect(houses);
        foreach (Vector3 inside in houses.Select(static house => house.Transform.Position + Vector3.UnitY * 2.2f))
        {
            if (!Physics.Raycast(inside + Vector3.UnitX * 15, -Vector3.UnitX, out RayHit wall, 15, 1 << SceneLayers.BuildingLayer) || MathF.Abs(wall.Normal.Y) > 0.1f)
                continue;

            soldier.instance!.Transform.Position = wall.Point + wall.Normal * 0.3f - Vector3.UnitY;
            control.View.Tick(new Vector2(Turn.Angles(Turn.Look(wall.Normal)).Y - control.View.Yaw, 0));
            await Keep("wall", seconds: 2);
            break;
        }
    }

    /// <summary>For a key that switches something on, and off again.</summary>
    private async Task Tap(string name, Key key)
    {
        Keys(InputEventKind.KeyDown, key);
        await Keep(name);
        foreach (InputEventKind what in (InputEventKind[])[InputEventKind.KeyUp, InputEventKind.KeyDown, InputEventKind.KeyUp])
        {
            Keys(what, key);
            await Frame.Drawn();
        }
    }

    private async Task Keep(string name, float seconds = 1)
    {
        await Frame.Delay(seconds);
        await Frame.Drawn();
        if (await SceneHost.Current.Service<RenderPipeline>().CaptureAsync() is { } picture)
            File.WriteAllBytes(Path.Combine(_folder, $"on-foot-{name}.png"), picture.ToPng());
    }
}
