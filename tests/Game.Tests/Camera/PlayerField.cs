using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.Cameras;

/// <summary>A flat field on which the player sits in a tank, with the mouse and the keys in hand.</summary>
internal sealed class PlayerField : IDisposable
{
    private const float Frame = 0.02f;

    private readonly TestField _field;

    public PlayerField(string vehicle = "t34_85", bool withIntro = false)
    {
        _field = new TestField();
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = withIntro.ToOption();
        Game.Host.Service<DisplayService>().Display.Cursor = CursorMode.Locked;
        Tank = _field.Spawn(vehicle, isPlayer: true);
        Game.RunUntil(() => Parts.playerCamera is not null, atMostSeconds: 2);
    }

    public HeadlessGame Game => _field.Game;
    public VehicleInitSystem Tank { get; }
    public VehicleComponents Parts => Tank.vehicleComponents;
    public VehicleCameraPlugin View => Parts.playerCamera!;
    public Transform Eye => View.CameraTransform;
    public InputDevices Devices => Game.Host.Service<InputDevices>();

    public VehicleInitSystem Spawn(string vehicle, Vector3 at, TeamManager.Team team = TeamManager.Team.blue) => _field.Spawn(vehicle, at, team);

    /// <summary>Moves the mouse within one frame, in pixels to the right and upwards.</summary>
    public void MoveMouse(float x, float y)
    {
        Devices.Queue(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(x, y) });
        Game.Run(Frame);
    }

    /// <summary>Turns the wheel; up is positive.</summary>
    public void Scroll(float notches)
    {
        Devices.Queue(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, notches) });
        Game.Run(Frame);
    }

    public void HoldMouse(MouseButton button)
    {
        Devices.Queue(new InputEvent(InputEventKind.MouseDown) { Code = (int)button });
        Game.Run(Frame);
    }

    public void LetGoMouse(MouseButton button)
    {
        Devices.Queue(new InputEvent(InputEventKind.MouseUp) { Code = (int)button });
        Game.Run(Frame);
    }

    public void Dispose() => _field.Dispose();
}
