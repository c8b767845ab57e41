/*
 * Puts one soldier on a fixed map and plays short scenes around him, each ending in one or more
 * pictures. Show loads the map, creates the soldier in _player and runs the wanted scenes one
 * after another. The scenes share that soldier and the global settings, so what one leaves behind,
 * such as the touch input or the damage mode, is still there for the next. AddEnemy, LookAt and
 * Send do the common work of placing opponents, turning the view and feeding input.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Infantry;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Walks about, and keeps pictures of what a soldier sees.</summary>
internal sealed class InfantryPictures : PictureTour
{
    private const string Map = "proving-ground";

    /// <summary>
    /// Set by Show before the first scene runs; the scenes and AddEnemy rely on it.
    /// </summary>
    private ArmyInitSystem _player = null!;

    public override string Name => "infantry-pictures";
    public override string Summary => $"pictures of a soldier's views and displays, and of the fallen ({CommonOptions}, --only views,comrades,wall,fallen,xray,touch,layout,end)";

    /// <summary>
    /// Queues raw input for the engine to read, so a press lasts until the matching release is
    /// sent.
    /// </summary>
    private static void Send(InputEventKind kind, int code = 0) => SceneHost.Current.Service<InputDevices>().Queue(new InputEvent(kind) { Code = code });

    protected override async Task Show(Options options)
    {
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = default;
        GameModeManager.Instance.StartGameMode(new PlainMode());
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid(Map), static () => { });
        // Checks the map as well as the loading flag, since the flag alone could be clear before
        // the new map has become the current one.
        await Until(static () => MapDataManager.Instance.currentMap?.guid == Map && !AssetBundleManager.IsLoadingScene);
        GameDataManager.DamageMode = EDamageMode.HybridHealthModuleBased;
        _player = CreateVehicleUtility.CreateArmyPlayer(
            TestField.Info("brandt"), Troops.GroundNear(PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red), 5), Quaternion.Identity, Troops.Armed("stg44", "mosin"));
        // The soldier is usable only when he is loaded and his Player has a view, and the scenes
        // read both without checks.
        await Until(() => _player is { IsLoaded: true, Player.View: not null });
        MouseLockManager.Instance.AddLock(this);
        await Frame.Delay(1);

        (string Name, Func<Task> Show)[] steps =
            [("views", ShowViews), ("comrades", ShowComrades), ("wall", ShowWall), ("fallen", ShowFallen), ("xray", ShowXRay), ("touch", ShowTouch), ("layout", ShowLayout), ("end", ShowEnd)];
        // The scenes run in the order of the table, whatever the order in --only. The one called
        // "end" must stay last, because it lets the soldier die and leaves the game mode.
        foreach ((_, Func<Task> show) in steps.Where(step => IsWanted(options, step.Name)))
            await show();
    }

    private async Task ShowViews()
    {
        ArmyInitSystem enemy = await AddEnemy("sokolov", new Vector3(0, 0, 10));
        await LookAt(enemy.GetPlayerPosition());
        await Keep("hip");
        _player.Player!.RequestToggleZoom();
        await LookAt(enemy.GetPlayerPosition());
        await Keep("aim");
        // The button stays down until the enemy has taken damage, so the length of the burst
        // depends on the hit and not on a fixed time.
        Send(InputEventKind.MouseDown);
        await Until(() => _player.basePawn!.totalDamage.Get() > 0);
        // Taken with no extra frames, to catch the moment of the hit before it fades.
        await Keep("hit", frames: 0);
        Send(InputEventKind.MouseUp);
        // Zoom is a toggle: this second request undoes the one before the "aim" picture, so that
        // the sprint starts from the hip.
        _player.Player!.RequestToggleZoom();
        Send(InputEventKind.KeyDown, (int)Key.W);
        Send(InputEventKind.KeyDown, (int)Key.LeftShift);
        await Frame.Delay(1.2f);
        await Keep("sprint");
        Send(InputEventKind.KeyUp, (int)Key.W);
        Send(InputEventKind.KeyUp, (int)Key.LeftShift);
        // Removes the enemy, since later scenes put their own figures in the same area.
        enemy.ManualDestroy();
        await Frame.Delay(0.5f);
    }

    private async Task ShowComrades()
    {
        GameModeManager.Instance.LoadBattleUI(null);
        Vector3[] places = [new(-3, 0.5f, 8), new(4, 0.5f, 18), new(0, 0.5f, 35)];
        // The bots get uids 1, 2 and 3. The first two join the player's team at distances 8 and
        // 18, and the third stands among the enemies at 35.
        OfflineBotBattlePlayer[] bots =
            [.. places.Select((place, i) => Troops.Enlist(i + 1, i < 2 ? GameDataManager.PlayerTeam : TeamAPI.GetEnemyTeam(), () => _player.GetPosition() + place, isIdle: true))];
        await Until(() => bots.All(static bot => bot.IsAlive));
        await Frame.Delay(1);
        await Keep("comrades");
        // Uses the same uids that were handed out above, so the loop must start at 1 and include
        // bots.Length.
        for (int uid = 1; uid <= bots.Length; uid++)
            GameModeManager.Instance.RemoveBattlePlayer(uid);
    }

    private async Task ShowWall()
    {
        SceneObject wall = Scene.Create("Wall");
        wall.Layer = SceneLayers.TerrainLayer;
        // Centred 0.55 away along -z and 0.4 thick, the wall has its near face 0.35 from the
        // soldier's position. With a height of 3 around y + 1.5, it reaches from his feet to 3
        // above them.
        wall.Transform.Position = _player.GetPosition() + new Vector3(0, 1.5f, -0.55f);
        wall.Add<BoxCollider>(static box => box.Size = new Vector3(6, 3, 0.4f));
        await Frame.Delay(0.5f);
        await Keep("wall");
        wall.DestroyNow();
    }

    private async Task ShowFallen()
    {
        // Places each soldier of the roster but the first in a row 1.6 apart, starting at x -1.5,
        // and waits until all are loaded. The view then turns to the third, so the roster must
        // hold at least four names.
        ArmyInitSystem[] fallen = await Task.WhenAll(Roster.Soldiers.Skip(1).Select((name, i) => AddEnemy(name, new Vector3(1.6f * i - 1.5f, 0, 3))));
        await LookAt(fallen[2].GetPosition());
        foreach (ArmyInitSystem soldier in fallen)
            soldier.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        await Frame.Delay(2);
        await Keep("fallen", frames: 0);
    }

    private async Task ShowXRay()
    {
        Send(InputEventKind.KeyDown, (int)Key.I);
        await Keep("xray");
        // The key must come up, and a frame must pass, before the next KeyDown can count as a new
        // press.
        Send(InputEventKind.KeyUp, (int)Key.I);
        await Frame.Drawn();
        Send(InputEventKind.KeyDown, (int)Key.I);
    }

    private async Task ShowTouch()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        _player.Player!.SelectWeapon(1);
        await LookAt(_player.GetPosition() + new Vector3(0, 1.5f, 50));
        await Keep("touch");
    }

    private async Task ShowLayout()
    {
        HudCustomizeUICtrl? editor = null;
        // The screen arrives through the callback, which may come later, so the code waits until
        // editor is set before it uses it.
        UIManager.Instance.ShowGameComponentUI<HudCustomizeUICtrl>(UIEnum.HUD_CUSTOMIZE_UI, screen => editor = screen);
        await Until(() => editor is not null);
        Press(((HudCustomizePanel_UIViewResource)editor!.ViewResource).army);
        await Keep("layout");
        UIManager.Instance.RemoveUI(UIEnum.HUD_CUSTOMIZE_UI);
    }

    private async Task ShowEnd()
    {
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        ArmyInitSystem enemy = await AddEnemy("sokolov", new Vector3(0, 0, 4));
        // AddEnemy takes control away from its soldiers. This one gets it back because he has to
        // aim and shoot.
        enemy.Parts.playerData.CanControl = true;
        // Clears the player's protection from damage; otherwise the wait below might not end.
        _player.basePawn!.GodModeBuffCounter = 0;
        // The condition also does the work: each time it is checked, the enemy aims at the
        // player's present position and fires again, until the player is destroyed.
        await Until(() =>
        {
            enemy.Parts.rigIKController.SetAimTarget(_player.GetPlayerPosition());
            enemy.Weapon.Fire(true);
            return _player.IsDestroyed;
        });
        await Until(static () => BattleSteps.IsShown(UDocUIEnum.DEATH_REPLAY_PANEL));
        await Frame.Delay(1);
        await Keep("killcam");
        GameModeManager.Instance.ExitGameMode();
        // Waits for the reward screen by looking for its component among the entities of the
        // world, as it is not asked for by a UDocUIEnum value here.
        await Until(static () => GameWorldRunner.World!.Entities.Values.Any(static entity => entity.Get<BattleRewardUICtrl>() is not null));
        await Frame.Delay(5);
        await Keep("reward");
    }

    private async Task<ArmyInitSystem> AddEnemy(string name, Vector3 offset)
    {
        // The offset is counted from the player. The bot starts 0.3 above that height and is
        // turned by 180 degrees, so that one placed along +z faces back.
        ArmyInitSystem enemy = CreateVehicleUtility.CreateArmyBot(
            TestField.Info(name), _player.GetPosition() + offset + Vector3.UnitY * 0.3f, Turn.Euler(0, 180, 0), TeamAPI.GetEnemyTeam(), isAttack: false, Troops.Armed("stg44"));
        await Until(() => enemy.IsLoaded);
        enemy.Parts.playerData.CanControl = false;
        return enemy;
    }

    /// <summary>
    /// Repeats the request eight times, 0.08 seconds apart, about 0.64 seconds in all, so that the
    /// view can settle on the point as it moves.
    /// </summary>
    private async Task LookAt(Vector3 point)
    {
        for (int i = 0; i < 8; i++)
        {
            _player.LookAt(point);
            await Frame.Delay(0.08f);
        }
    }
}
