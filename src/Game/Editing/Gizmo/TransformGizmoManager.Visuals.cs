/*
 * Keeps a pool of meshes under one root object and restyles them on each frame in which the gizmo
 * is shown. OnFrame calls ShowVisuals after the drag and a second SyncTransform, so pose, fade and
 * colours match where the target has just been moved. A null _root means that nothing is built:
 * ShowVisuals then builds everything for the current Mode, AxisMask and sizes. Changes to those go
 * through RebuildVisuals, which just destroys, and the next ShowVisuals builds again.
 */
namespace Vantrel.Core;

// The gizmo's renderers. They exist only while it is shown.
public sealed partial class TransformGizmoManager
{
    /// <summary>
    /// ArrowLength also extends the grab area in ScreenDistToAxis, so a change here moves what the
    /// pointer can hit.
    /// </summary>
    private const float ArrowSize = 0.14f, ArrowLength = 0.35f, CubeSize = 0.1f, RingThickness = 0.03f;
    private const int ArrowSegments = 12, RingSegments = 64;

    /// <summary>During a drag: alpha of the other handles, and of the sector that shows the swept angle.</summary>
    private const float InactiveDragAlpha = 0.15f, ArcAlpha = 0.35f;

    private static readonly Color XColor = new(0.9f, 0.2f, 0.2f), YColor = new(0.4f, 0.85f, 0.2f), ZColor = new(0.2f, 0.5f, 0.95f);
    private static readonly Color XYPlaneColor = new(0.9f, 0.85f, 0.2f, 0.25f), XZPlaneColor = new(0.55f, 0.35f, 0.58f, 0.25f), YZPlaneColor = new(0.3f, 0.68f, 0.58f, 0.25f);
    private static readonly Color CenterColor = new(0.85f, 0.85f, 0.85f, 0.6f), HoverColor = new(1, 0.9f, 0.2f), PlaneHoverColor = new(1, 0.9f, 0.2f, 0.5f);
    private static readonly ShaderProperty ColorId = ShaderProperty.Id("_Color"), RingNormalId = ShaderProperty.Id("_RingNormal"), WidthId = ShaderProperty.Id("_Width");

    /// <summary>
    /// In position and scale mode an axis has two entries, tip and line, which are coloured alike.
    /// </summary>
    private readonly List<(RuntimeHandleAxis Axis, MeshRenderer Shape, Color Color)> _handles = [];
    /// <summary>
    /// The materials, _arcFill and _refLine may be used only while this is not null.
    /// </summary>
    private SceneObject? _root;
    private Material _overlayMaterial = null!, _lineMaterial = null!;
    private MeshRenderer _arcFill = null!, _refLine = null!;

    /// <summary>Rebuilds the handles when they are next shown.</summary>
    public void RebuildVisuals() => DestroyVisuals();

    /// <summary>
    /// Without a root this does nothing, so OnFrame can call it on every frame that has no target.
    /// </summary>
    private void DestroyVisuals()
    {
        if (_root is null)
            return;

        // Each shape has a mesh of its own, reached through its renderer, so this runs before the
        // root is destroyed. The arc and the line are not in _handles and have to be appended.
        foreach (MeshRenderer shape in _handles.Select(static handle => handle.Shape).Append(_arcFill).Append(_refLine))
            shape.Mesh!.Dispose();
        _handles.Clear();
        SceneNodeManager.ObjectDestroy(_root);
        _root = null;
        _overlayMaterial.Dispose();
        _lineMaterial.Dispose();
        RpnPipelineUtils.SetRendererFeatureActiveByName(RPNQualityManager.GizmoFeature, false);
    }

    private void ShowVisuals()
    {
        if (_root is null)
            BuildVisuals();

        _root!.Transform.SetPose(_centre, _rotation);
        // One local unit becomes one gizmo length, so the meshes keep their fixed sizes at any
        // camera distance.
        _root.Transform.LocalScale = new Vector3(_scale);
        RuntimeHandleAxis active = IsDragging ? DragAxis : _hoveredAxis;
        foreach ((RuntimeHandleAxis axis, MeshRenderer shape, Color baseColor) in _handles)
        {
            // An active plane also lights its two axes: for XY (3), X (1) and Y (2) share a bit
            // with it, but Z (4) does not. Other planes stay unlit although they share an axis.
            bool isActive = axis == active || IsPlaneAxis(active) && !IsPlaneAxis(axis) && (active & axis) != 0;
            Color color = !isActive ? baseColor : IsPlaneAxis(axis) ? PlaneHoverColor : HoverColor;
            // Free has no direction. GetFade would treat it as Z and fade the centre with that
            // axis.
            float fade = axis == RuntimeHandleAxis.Free ? 1 : GetFade(axis);
            // The factors multiply: an unfaded plane with alpha 0.25 drops to 0.25 * 0.15 = 0.0375
            // while another handle is dragged.
            shape.Overrides.Set(ColorId, color with { A = color.A * fade * (IsDragging && !isActive ? InactiveDragAlpha : 1) });
            if (axis == RuntimeHandleAxis.Free)
                shape.Transform.Rotation = _cam.Transform.Rotation;
            else if (Mode == EGizmoType.Rotation)
                shape.Overrides.Set(RingNormalId, new Vector4(GetWorldAxis(axis), 0));
        }

        UpdateDragVisuals();
    }

    /// <summary>Shows how far the target has been dragged: by a line to its start position, or by a sector for the angle.</summary>
    private void UpdateDragVisuals()
    {
        _refLine.ForceOff = !IsDragging || Mode != EGizmoType.Position || _scale < 1e-4f;
        // _rotGrab survives the end of a drag, hence the test of IsDragging. It is null if the
        // grabbed point could not be determined; the target still turns then, but without a
        // sector.
        _arcFill.ForceOff = !IsDragging || Mode != EGizmoType.Rotation || _rotGrab is null;
        // The vectors passed below are along the world's axes, so the root's rotation must not
        // apply. Its position and scale still do: with _scale 0.5, a start 2 m away lies 4 units
        // from the centre.
        _refLine.Transform.Rotation = _arcFill.Transform.Rotation = Quaternion.Identity;
        if (!_refLine.ForceOff)
            GizmoMeshUtil.UpdateBillboardLine((DynamicMesh)_refLine.Mesh!, (_dragStartPos - _centre) / _scale, Vector3.Zero);
        if (!_arcFill.ForceOff)
            GizmoMeshUtil.UpdateArcFan((DynamicMesh)_arcFill.Mesh!, _dragRotationAxis, _rotGrab!.Value.Radial, DragRotationDelta, RadiusOf(DragAxis));
    }

    private void BuildVisuals()
    {
        _overlayMaterial = new Material(Shaders.Get("gizmooverlay"));
        _lineMaterial = new Material(Shaders.Get("gizmobillboardline"));
        // Width and handle length are fixed at build time, which is why ApplySettings ends with a
        // rebuild.
        _lineMaterial.Set(WidthId, DefaultLineWidth * _size);
        _root = Scene.Create("TransformGizmo");
        _root.KeepAcrossScenes();
        RpnPipelineUtils.SetRendererFeatureActiveByName(RPNQualityManager.GizmoFeature, true);

        // Zip pairs handles and colours by position, so both lists must keep the same order.
        foreach ((RuntimeHandleAxis axis, Color color) in Axes.Zip([XColor, YColor, ZColor]).Where(handle => Has(handle.First)))
            BuildAxis(axis, color);
        foreach ((RuntimeHandleAxis plane, Color color) in Planes.Zip([XYPlaneColor, XZPlaneColor, YZPlaneColor]).Where(handle => Mode == EGizmoType.Position && Has(handle.First)))
        {
            (Vector3 first, Vector3 second) = GetPlaneAxes(plane);
            _handles.Add((plane, CreateMeshObject($"{plane}", GizmoMeshUtil.BuildPlaneQuad(PlaneQuadOffset, PlaneQuadSize, first, second), _overlayMaterial), color));
        }

        if (Has(RuntimeHandleAxis.Free))
        {
            MeshRenderer free = Mode == EGizmoType.Rotation
                ? CreateMeshObject("OuterRing", GizmoMeshUtil.BuildRing(OuterRingRadius, RingSegments, Vector3.UnitZ, RingThickness), _overlayMaterial)
                : CreateMeshObject("Center", GizmoMeshUtil.BuildQuad(CubeSize), _overlayMaterial);
            _handles.Add((RuntimeHandleAxis.Free, free, CenterColor));
        }

        // Built in every mode and left out of _handles, so that the colour loop skips them;
        // UpdateDragVisuals decides when they show.
        _arcFill = CreateMeshObject("ArcFill", GizmoMeshUtil.BuildArcFan(), _overlayMaterial);
        _arcFill.Overrides.Set(ColorId, HoverColor with { A = ArcAlpha });
        _refLine = CreateMeshObject("RefLine", GizmoMeshUtil.BuildBillboardLine(Vector3.Zero, Vector3.Zero), _lineMaterial);
        _refLine.Overrides.Set(ColorId, CenterColor);
    }

    private void BuildAxis(RuntimeHandleAxis axis, Color color)
    {
        Vector3 direction = DirectionOf(axis);
        if (Mode == EGizmoType.Rotation)
        {
            _handles.Add((axis, CreateMeshObject($"{axis} Ring", GizmoMeshUtil.BuildRing(RingRadius, RingSegments, direction, RingThickness), _overlayMaterial), color));
            return;
        }

        Mesh shape = Mode == EGizmoType.Scale ? GizmoMeshUtil.BuildCube(CubeSize) : GizmoMeshUtil.BuildCone(ArrowSize, ArrowLength, ArrowSegments);
        MeshRenderer tip = CreateMeshObject($"{axis} Tip", shape, _overlayMaterial);
        // Turns the mesh's Y axis onto the handle's direction. The line below needs no pose, as
        // its end points already contain the direction.
        tip.Transform.SetLocalPose(direction * _handleLength, Turn.FromTo(Vector3.UnitY, direction));
        _handles.Add((axis, tip, color));
        _handles.Add((axis, CreateMeshObject($"{axis} Line", GizmoMeshUtil.BuildBillboardLine(Vector3.Zero, direction * _handleLength), _lineMaterial), color));
    }

    /// <summary>
    /// Needs _root as parent. DestroyVisuals disposes a mesh only if its renderer is in _handles or
    /// appended there by name.
    /// </summary>
    private MeshRenderer CreateMeshObject(string name, Mesh mesh, Material material)
    {
        SceneObject thing = Scene.Create(name, _root!.Transform);
        thing.Layer = SceneLayers.GizmoLayer;
        return thing.Add<MeshRenderer>(shape => (shape.Mesh, shape.Material, shape.Shadows) = (mesh, material, ShadowMode.Off));
    }
}
