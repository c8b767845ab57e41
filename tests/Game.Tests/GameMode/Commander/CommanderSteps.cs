/*
 * Gives tests the steps of a commander battle: choosing a map, placing units, starting the fight,
 * moving the camera and using the mouse. Command comes first, because it opens the form and
 * returns the mode that the later steps take. LineUp then adds units, StartBattle waits for them
 * and presses the button, and LookAt and OnScreen turn places on the field into positions that the
 * mouse steps accept. Mouse steps end in Send, which queues one event and lets the game run a
 * frame.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode.Commander;

/// <summary>Steps that lead a commander into battle, and his actions above the field.</summary>
internal static class CommanderSteps
{
    private const float Frame = 0.02f;

    public static CommanderRtsPanel_ViewBinding Screen => PlayerHands.OpenView<CommanderRtsPanel_ViewBinding>();
    public static Camera Eye => CamManager.Instance.GetGameCamera()!;
    public static Vector2 Middle => new Vector2(Eye.PixelSize.X, Eye.PixelSize.Y) / 2;

    /// <summary>Goes through the form, until units can be placed.</summary>
    public static CommanderGameMode Command(this HeadlessGame game, string map = "river-valley")
    {
        // The map is set before the form opens, since the click below confirms the mode as it
        // stands.
        var mode = new CommanderGameMode { SelectedMap = MapDataManager.Instance.GetMapDataByGuid(map) };
        game.Click(game.OpenForm(mode).ConfirmButton);
        // The camera distance, the scene load and the loading panel are awaited together, because
        // none of them alone shows that the field can take input.
        game.RunUntil(() => mode.GetCameraDistance() > 0 && !AssetBundleManager.IsLoadingScene && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
        game.Point(Middle);
        game.Run(1);
        return mode;
    }

    /// <summary>The middle of a side's usual spawn area.</summary>
    public static Vector3 HomeOf(Team team) => Ground(PointManager.Instance.GetSpawnZones(team, ESpawnPointType.OnGround)[0].Center);

    /// <summary>
    /// The ray starts at height 1000 and reaches down to -1000, hitting terrain only, so units and
    /// buildings don't raise the result. Where it finds no terrain, the place comes back with its
    /// own height.
    /// </summary>
    public static Vector3 Ground(Vector3 place) =>
        Physics.Raycast(place with { Y = 1000 }, -Vector3.UnitY, out RayHit hit, 2000, 1 << SceneLayers.TerrainLayer) ? hit.Point : place;

    /// <summary>Places units near a point, in rows of five.</summary>
    public static CommanderPreviewInfo[] LineUp(this CommanderGameMode mode, Team team, Vector3 middle, int count, params string[] vehicles) =>
    [
        .. Enumerable.Range(0, count).Select(i => mode.AddUnit(
            TestField.Info(vehicles[i % vehicles.Length]), team, Ground(middle + new Vector3(i % 5 - 2, 0, i / 5 - count / 10) * 16), new Vector3(0, middle.Z > 0 ? 180 : 0, 0)))
    ];

    public static void StartBattle(this HeadlessGame game, CommanderGameMode mode)
    {
        // AddUnit may return before a vehicle is alive, so the button is pressed only once the
        // whole list is.
        game.RunUntil(() => mode.Units.TrueForAll(static unit => unit.IsAlive), atMostSeconds: 60);
        game.Click(Screen.StartBattleButton);
        game.Run(0.5f);
    }

    public static void LookAt(this HeadlessGame game, CommanderGameMode mode, Vector3 place, float distance)
    {
        game.Point(Middle);
        mode.GetFreeCamera()!.MoveTo(place);
        mode.SetCameraDistance(distance);
        game.Run(1);
    }

    /// <summary>
    /// Holds only for the present camera, so call it after LookAt.
    /// </summary>
    public static Vector2 OnScreen(Vector3 place) => Eye.WorldToScreen(place).AsVector2();

    public static void Point(this HeadlessGame game, Vector2 at) => game.Send(new InputEvent(InputEventKind.MouseMove) { Position = at });

    /// <summary>Presses the right button at one position and releases it at another.</summary>
    public static void RightDrag(this HeadlessGame game, Vector2 from, Vector2 to)
    {
        // Each of the four events gets its own frame, so the press and the release never fall into
        // the same one. With equal positions the drag becomes a click.
        game.Point(from);
        game.Send(new InputEvent(InputEventKind.MouseDown) { Position = from, Code = (int)MouseButton.Right });
        game.Point(to);
        game.Send(new InputEvent(InputEventKind.MouseUp) { Position = to, Code = (int)MouseButton.Right });
    }

    public static void RightClick(this HeadlessGame game, Vector2 at) => game.RightDrag(at, at);

    public static void Send(this HeadlessGame game, InputEvent input)
    {
        game.Host.Service<InputDevices>().Queue(input);
        game.Run(Frame);
    }
}
