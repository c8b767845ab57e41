/*
 * Shows steering and throttle as an arrow that circles the vehicle. UpdateDirection reduces the
 * two inputs to one IndicatorDirection, where only a steering of exactly 1 or -1 gives a Turn
 * value, and DisplayDirection looks up the bearing and poses the arrow. OnCreated must run before
 * either of them, as it creates the arrow they use.
 */
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

public enum IndicatorDirection
{
    /// <summary>
    /// The numbers are indexes into Bearings, so change both together. None lies past the end of
    /// that array and must never reach the lookup.
    /// </summary>
    Forward = 0, ForwardLeft = 1, ForwardLeftTurn = 2, ForwardRight = 3, ForwardRightTurn = 4,
    Back = 5, BackLeft = 6, BackLeftTurn = 7, BackRight = 8, BackRightTurn = 9, None = 10
}

/// <summary>Arrow beside the vehicle that shows the direction of the virtual joystick.</summary>
public sealed class RotationIndicatorReference : SceneComponent
{
    /// <summary>In metres.</summary>
    private const float Height = 0.4f, Gap = 1.2f, Size = 0.9f;

    /// <summary>Angle of the arrow for each direction, in degrees to the right of the bow.</summary>
    private static readonly float[] Bearings = [0, -35, -80, 35, 80, 180, -145, -100, 145, 100];

    private SceneObject _arrow = null!;
    private Mesh _mesh = null!;

    /// <summary>Distance from the vehicle's centre to its bow, in metres.</summary>
    public float BowDistance { get; set; }

    public IndicatorDirection Direction { get; private set; } = IndicatorDirection.None;

    /// <param name="h">Steering, to the right.</param>
    /// <param name="v">Throttle.</param>
    public void UpdateDirection(float h, float v) => DisplayDirection((h, v) switch
    {
        (0, 0) => IndicatorDirection.None,
        (0, _) => v > 0 ? IndicatorDirection.Forward : IndicatorDirection.Back,
        (1, _) => v >= 0 ? IndicatorDirection.ForwardRightTurn : IndicatorDirection.BackRightTurn,
        (-1, _) => v >= 0 ? IndicatorDirection.ForwardLeftTurn : IndicatorDirection.BackLeftTurn,
        ( > 0, _) => v >= 0 ? IndicatorDirection.ForwardRight : IndicatorDirection.BackRight,
        _ => v >= 0 ? IndicatorDirection.ForwardLeft : IndicatorDirection.BackLeft
    });

    public void DisplayDirection(IndicatorDirection direction)
    {
        Direction = direction;
        _arrow.Active = direction != IndicatorDirection.None;
        if (!_arrow.Active)
            return;

        // The offset is turned by the same bearing as the arrow, so the arrow stays on a circle
        // and points outwards. With a BowDistance of 3, Back puts it 4.2 m behind the centre,
        // still 0.4 m up.
        Quaternion bearing = Turn.Euler(0, Bearings[(int)direction], 0);
        _arrow.Transform.SetLocalPose(Vector3.Transform(new Vector3(0, Height, BowDistance + Gap), bearing), bearing);
    }

    protected override void OnCreated()
    {
        var shape = new MeshBuilder();
        // All three vectors have a Y of 0, so the arrow is flat. The second quad mirrors the wing
        // and swaps the last two arguments, because mirroring alone would reverse the winding.
        Vector3 tip = Vector3.UnitZ * Size, wing = new(Size, 0, -Size), thickness = Vector3.UnitZ * (-0.6f * Size);
        shape.AddQuad(tip, wing, thickness);
        shape.AddQuad(tip, thickness, wing with { X = -Size });

        _arrow = Scene.Create("Arrow", Transform);
        _arrow.Active = false;
        MeshRenderer renderer = _arrow.Add<MeshRenderer>();
        renderer.Mesh = _mesh = shape.Build("Steering arrow");
        renderer.Shadows = ShadowMode.Off;
        PaintAsync(renderer).Forget("The steering arrow");
    }

    protected override void OnRemoved() => _mesh.Dispose();

    private static async Task PaintAsync(MeshRenderer renderer)
    {
        Material? material = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<Material>("rotationindicator.mat");
        // The arrow may have been destroyed while the material was loading.
        if (renderer.Exists())
            renderer.Material = material;
    }
}
