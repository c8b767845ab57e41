/*
 * Checks the gizmo by dragging its handles in a running game. The constructor starts a plain game
 * mode, places a free camera 20 m from an object and makes that object the gizmo's target. A test
 * turns places in the world into screen positions with At, drags between them and compares the
 * object's transform. Listeners write the start and end of a drag to _heard, so an empty list
 * means that no handle was taken.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Handle = Vantrel.Core.TransformGizmoManager.RuntimeHandleAxis;

namespace Vantrel.Tests.Editing;

/// <summary>An object at a known position, seen from above and from the side, and a pointer that drags its handles.</summary>
public sealed class TransformGizmoTests : IDisposable
{
    /// <summary>
    /// X is off the snapping grid, which shows that a snapped drag rounds the distance moved and
    /// not the position: a pull of 2.1 becomes 2, and the thing ends at x = 2.1.
    /// </summary>
    private static readonly Vector3 Start = new(0.1f, 3, 0);

    private readonly TestField _field = new();
    private readonly Transform _thing;
    private readonly List<string> _heard = [];

    public TransformGizmoTests()
    {
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GameModeManager.Instance.StartGameMode(new PlainMode());
        Vector3 eye = Start + Vector3.Normalize(new Vector3(1, 1.2f, -1.5f)) * 20;
        FreeCameraInitSystem camera = CreateVehicleUtility.CreateFreeCamera(eye, Turn.Look(Start - eye), static made => made.UIMode = FreeCameraUIMode.NoUI);
        Game.RunUntil(() => camera.IsLoaded, atMostSeconds: 5);
        camera.AddLockInput(this);
        camera.CameraController!.CameraTransform.SetPose(eye, Turn.Look(Start - eye));

        _thing = Scene.Create("thing").Transform;
        _thing.Position = Start;
        (Gizmo.Target, Gizmo.Mode) = (_thing, EGizmoType.Position);
        Gizmo.OnBeforeDrag.AddListener(() => _heard.Add($"before {Gizmo.DragAxis}"));
        Gizmo.OnAfterDrag.AddListener(() => _heard.Add("after"));
        Game.Run(1);
    }

    /// <summary>Length of the gizmo's handles in metres when the camera is 20 m away.</summary>
    private static float Length => 1.8f;
    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;
    private HeadlessGame Game => _field.Game;

    public void Dispose()
    {
        GameModeManager.Instance.ExitGameMode();
        _field.Dispose();
    }

    /// <summary>
    /// The first three numbers place the grab in handle lengths, the next three are the pull in
    /// metres, and the last three the expected move. In the last case the grab is 0.35 × 1.8 = 0.63
    /// m along X and Z, and snapping turns the pull of 1.3 m into 1.25 m.
    /// </summary>
    [Theory]
    [InlineData(Handle.X, 0.8f, 0, 0, 2.1f, 0, 0, false, 2.1f, 0, 0)]
    [InlineData(Handle.X, 0.8f, 0, 0, 2.1f, 0, 0, true, 2, 0, 0)]
    [InlineData(Handle.Y, 0, 1.2f, 0, 0, -1, 0, false, 0, -1, 0)]
    [InlineData(Handle.XZ, 0.35f, 0, 0.35f, -3, 0, 1.3f, true, -3, 0, 1.25f)]
    public void A_handle_moves_the_thing_with_the_pointer(Handle handle, float gx, float gy, float gz, float x, float y, float z, bool snaps, float ex, float ey, float ez)
    {
        if (snaps)
            Game.Hold(Key.LeftCtrl);
        Vector3 grab = Start + new Vector3(gx, gy, gz) * Length;
        Game.Drag(At(grab), At(grab + new Vector3(x, y, z)));
        Assert.Equal([$"before {handle}", "after"], _heard);
        Assert.InRange(Vector3.Distance(_thing.Position - Start, new Vector3(ex, ey, ez)), 0, 0.02f);
    }

    [Fact]
    public void Local_axes_follow_the_thing_and_masked_ones_are_not_there()
    {
        // Turned by 90° about Y, the thing's own Z axis points along the world's X. A pull along
        // world X is therefore a drag of Z, told as (0, 0, 2).
        _thing.Rotation = Turn.Euler(0, 90, 0);
        (Gizmo.UseLocalSpace, Gizmo.AxisMask) = (true, Handle.XZ);
        Game.Drag(At(Start + Vector3.UnitY * Length), At(Start + Vector3.UnitY * 5));
        Assert.Empty(_heard);

        Vector3 told = default;
        Gizmo.OnDragging.AddListener(() => told = Gizmo.DragPositionDeltaVec);
        Game.Drag(At(Start + Vector3.UnitX * Length), At(Start + Vector3.UnitX * (Length + 2)));
        Assert.Equal("before Z", _heard[0]);
        Assert.InRange(Vector3.Distance(told, new Vector3(0, 0, 2)), 0, 0.02f);
    }

    [Fact]
    public void A_ring_turns_the_way_it_is_pulled_but_not_on_its_far_half()
    {
        Gizmo.Mode = EGizmoType.Rotation;
        Gizmo.AxisMask = Handle.Y;
        // The camera looks from the side of +X and -Z, so this point lies on the near half of the
        // ring and its opposite on the far half.
        Vector3 rim = Vector3.Normalize(new Vector3(1, 0, -1)) * 0.6f * Length;
        Game.Drag(At(Start - rim), At(Start - rim) + new Vector2(60, 0));
        Assert.Empty(_heard);

        // The rim point turned by one degree gives the direction of the pull on screen. 60 pixels
        // that way turn the thing by 30°, half a degree a pixel.
        Vector3 onward = Vector3.Transform(rim, Turn.Euler(0, 1, 0));
        Game.Drag(At(Start + rim), At(Start + rim) + Vector2.Normalize(At(Start + onward) - At(Start + rim)) * 60);
        Assert.Equal(30, Turn.Angles(_thing.Rotation).Y, 0.5f);
    }

    /// <summary>
    /// From a scale of 1, pulling 100 pixels right and up doubles it. Pulling left and down far
    /// enough stops at 0.01.
    /// </summary>
    [Theory]
    [InlineData(100, 100, 2)]
    [InlineData(-200, -100, 0.01f)]
    public void The_middle_scales_evenly_but_never_to_nothing(float right, float up, float scale)
    {
        Gizmo.Mode = EGizmoType.Scale;
        Game.Drag(At(Start), At(Start) + new Vector2(right, up));
        Assert.InRange(Vector3.Distance(_thing.LocalScale, new Vector3(scale)), 0, 1e-3f);
    }

    [Fact]
    public void A_finger_need_not_hit_exactly_and_a_change_of_mode_takes_its_drag_back()
    {
        // A fifth of a handle's length past the tip and 35 pixels aside, the mouse misses but a
        // finger takes the handle.
        Vector2 beside = At(Start + Vector3.UnitY * Length * 1.2f) + new Vector2(35, 0);
        Game.Drag(beside, beside + new Vector2(0, 80));
        Assert.Empty(_heard);

        Game.Send(new InputEvent(InputEventKind.TouchDown) { Position = beside });
        Game.Send(new InputEvent(InputEventKind.TouchMove) { Position = beside + new Vector2(0, 80) });
        Assert.True(_thing.Position.Y > Start.Y + 1);
        // No TouchUp was sent, so the drag is still under way. Its movement is undone, yet the
        // listeners hear its end.
        Gizmo.Mode = EGizmoType.None;
        Game.Run(0.1f);
        Assert.Equal(["before Y", "after"], _heard);
        Assert.Equal((Start, false), (_thing.Position, Gizmo.IsShown));
    }

    [Fact]
    public void The_pointer_of_a_gamepad_takes_handles_too()
    {
        var hands = new OtherHands(Game, isTouch: false);
        hands.PickUp();
        Vector3 grab = Start + Vector3.UnitX * (0.8f * Length);
        hands.Drag(At(grab), At(grab + Vector3.UnitX * 2));
        Assert.Equal(["before X", "after"], _heard);
        Assert.Equal(Start.X + 2, _thing.Position.X, 0.1f);
    }

    private static Vector2 At(Vector3 place) => CommanderSteps.OnScreen(place);
}
