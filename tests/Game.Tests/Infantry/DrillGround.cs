/*
 * Sets up a running game in which a test places blocks and soldiers and drives the player by
 * input. The constructor waits until the runtime is loaded and sets the damage mode; Player and
 * Target return soldiers that are loaded and have had time to settle. Aim and Shoot then advance
 * the game in steps of Frame, so tests should aim first and shoot afterwards.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;

namespace Vantrel.Tests.Infantry;

/// <summary>The whole game with a flat field, and soldiers that only follow the test's commands.</summary>
internal sealed class DrillGround : IDisposable
{
    /// <summary>
    /// Seconds per step, which makes 50 steps a second.
    /// </summary>
    public const float Frame = 0.02f;

    public DrillGround(EDamageMode mode = EDamageMode.ModuleBased)
    {
        Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        Game.Host.Service<DisplayService>().Display.Cursor = CursorMode.Locked;
        GameDataManager.DamageMode = mode;
    }

    /// <summary>
    /// Initialized before the body of the constructor runs, which already uses the game through it.
    /// </summary>
    public TestField Field { get; } = new();
    public HeadlessGame Game => Field.Game;

    /// <summary>
    /// The middle is the centre of the box, so a block of height 2 at height 1 rests on zero. It
    /// lies on the terrain layer and thus counts as ground.
    /// </summary>
    public static SceneObject Block(Vector3 middle, Vector3 size, float pitch = 0)
    {
        SceneObject block = Scene.Create("Block");
        block.Layer = SceneLayers.TerrainLayer;
        block.Transform.SetPose(middle, Turn.Euler(pitch, 0, 0));
        block.Add<BoxCollider>(box => box.Size = size);
        return block;
    }

    /// <summary>The player's soldier, who looks along Z.</summary>
    public ArmyInitSystem Player(Vector3 at = default, params string[] weapons)
    {
        ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyPlayer(TestField.Info("brandt"), at + Vector3.UnitY * 0.1f, Quaternion.Identity, Troops.Armed(weapons));
        Game.RunUntil(() => soldier is { IsLoaded: true, Player.View: not null }, atMostSeconds: 10);
        // Ends the god mode, so that the soldier can be hurt from the start of the test.
        soldier.basePawn!.GodModeBuffCounter = 0;
        Game.Run(1);
        return soldier;
    }

    /// <summary>Adds a soldier who stands at a position and looks against Z.</summary>
    public ArmyInitSystem Target(Vector3 at, bool isFriend = false, string name = "sokolov")
    {
        ArmyInitSystem soldier = CreateVehicleUtility.CreateArmyBot(
            TestField.Info(name), at + Vector3.UnitY * 0.1f, Turn.Euler(0, 180, 0), isFriend ? GameDataManager.PlayerTeam : TeamAPI.GetEnemyTeam(), isAttack: false, Troops.Armed("tt33"));
        Game.RunUntil(() => soldier.IsLoaded, atMostSeconds: 10);
        Game.Run(0.6f);
        return soldier;
    }

    /// <summary>
    /// Runs one frame for each event, so that two events in a row are seen in separate frames.
    /// </summary>
    public void Send(InputEvent e)
    {
        Game.Host.Service<InputDevices>().Queue(e);
        Game.Run(Frame);
    }

    /// <summary>Aims at a point, and holds the aim until the weapon has turned.</summary>
    public void Aim(ArmyInitSystem player, Func<Vector3> point, Action? eachFrame = null)
    {
        // 30 frames of 0.02 make 0.6 seconds. The point is asked for in each frame, after the
        // callback, so a moving target is followed.
        for (int frame = 0; frame < 30; frame++)
        {
            eachFrame?.Invoke();
            player.LookAt(point());
            Game.Run(Frame);
        }
    }

    /// <summary>Fires with one click, without any spread.</summary>
    public void Shoot(ArmyInitSystem player)
    {
        // Changes the weapon's own data, so the spread stays away for later shots too.
        player.Weapon.weaponData.mainPropertyData!.SpreadOverTime = new();
        Send(new InputEvent(InputEventKind.MouseDown));
        Send(new InputEvent(InputEventKind.MouseUp));
    }

    public void Dispose() => Field.Dispose();
}
