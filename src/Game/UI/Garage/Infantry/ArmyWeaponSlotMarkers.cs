/*
 * Marks the handles of the grip being edited with one ball per entry of MarkerColors. The
 * constructor creates the balls disabled, and Show, meant to be called each frame, moves, scales
 * and colours them from the session's poses. They share a mesh and a material, which Dispose frees
 * after the balls.
 */
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Draws a ball at each handle of a weapon grip, also behind the soldier. The edited handle's ball is larger and brighter.</summary>
internal sealed class ArmyWeaponSlotMarkers : IDisposable
{
    private const float MarkerSize = 0.045f, ActiveMarkerSize = 0.075f, MarkerAlpha = 0.8f;

    private static readonly ShaderProperty ColorProp = ShaderProperty.Id("_Color");

    /// <summary>Indexed like the handles. The panel's buttons use the same colours.</summary>
    private static readonly Vector3[] MarkerColors = [new(0.2f, 0.6f, 1), new(0.2f, 0.4f, 0.8f), new(1, 0.6f, 0.2f), new(0.8f, 0.4f, 0.2f), new(0.4f, 1, 0.4f)];

    private readonly Mesh _ball = GizmoMeshUtil.BuildBall();
    private readonly Material _markerMaterial = new(Shaders.Get("gizmooverlay"));
    private readonly MeshRenderer[] _markers;

    public ArmyWeaponSlotMarkers() => _markers = [.. MarkerColors.Select(_ => Scene.Create("WeaponSlotMarker").Add<MeshRenderer>(marker =>
        (marker.Mesh, marker.Material, marker.Shadows, marker.Enabled) = (_ball, _markerMaterial, ShadowMode.Off, false)))];

    public void Show(ArmyWeaponSlotEditSession session, EArmyWeaponSlotHandle active)
    {
        for (int handle = 0; handle < _markers.Length; handle++)
        {
            MeshRenderer marker = _markers[handle];
            bool isActive = handle == (int)active;
            // An inactive ball has half the colour but the same alpha: (0.2, 0.6, 1) becomes (0.1,
            // 0.3, 0.5).
            Vector3 color = MarkerColors[handle] * (isActive ? 1 : 0.5f);
            // A handle without a pose hides its ball.
            marker.Enabled = session.TryGetHandlePose((EArmyWeaponSlotHandle)handle, out Vector3 position, out _);
            marker.Transform.Position = position;
            marker.Transform.LocalScale = new Vector3(isActive ? ActiveMarkerSize : MarkerSize);
            // The colour is set per renderer, as writing it to the shared material would tint all
            // balls alike.
            marker.Overrides.Set(ColorProp, new Color(color.X, color.Y, color.Z, MarkerAlpha));
        }
    }

    public void Dispose()
    {
        // Balls that are already gone, for instance with their scene, must not be destroyed again.
        foreach (MeshRenderer marker in _markers.Where(static marker => !marker.IsGone))
            marker.Object.DestroyNow();
        _ball.Dispose();
        _markerMaterial.Dispose();
    }
}
