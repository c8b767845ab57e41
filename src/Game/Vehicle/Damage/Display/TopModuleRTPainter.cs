using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>
/// Renders a unit from above, with its modules in the colours of their states. Plates and modules first
/// write their ids into a texture; the last pass of the material converts these to faces and outlines.
/// </summary>
public sealed class TopModuleRTPainter : IDisposable
{
    private const int ShellPass = 0, ModulePass = 1, GhostPass = 2, CompositePass = 3;

    // An id has eight bits.
    private const int MaxArmorGroups = 127;
    private const int OutlinedShellFlag = 128;
    private const int MaxModuleOrdinal = 255;

    /// <summary>Modules with this display state or a higher one show through those above them.</summary>
    private const int GhostStateThreshold = (int)InternalModuleState.Middle;
    private const int ModuleColorCount = 8;
    private const float NearClip = 0.3f, FarClip = 30;
    private const float BoundsPaddingTexels = 3;

    /// <summary>Minimum movement for which a new picture is rendered, in texels of the picture.</summary>
    private const float DirtyTexels = 0.25f;

    private static readonly ShaderProperty Texel = ShaderProperty.Id("_OrvelTopTexel");
    private static readonly ShaderProperty Bounds = ShaderProperty.Id("_OrvelTopBounds");
    private static readonly ShaderProperty ShellCount = ShaderProperty.Id("_OrvelTopShellCount");
    private static readonly ShaderProperty ModuleColors = ShaderProperty.Id("_OrvelModuleColors");
    private static readonly ShaderProperty ShellId = ShaderProperty.Id("_OrvelTopShell");
    private static readonly ShaderProperty ModuleId = ShaderProperty.Id("_OrvelTopModule");
    private static readonly ShaderProperty StateId = ShaderProperty.Id("_OrvelTopState");
    private static readonly ShaderProperty IdTarget = ShaderProperty.Id("_OrvelTopId");
    private static readonly Quaternion LookDown = Turn.Euler(90, 0, 0);

    private readonly CommandList _cmd = new();
    private readonly List<DrawItem> _drawItems = [];
    private readonly List<ArmorGroup> _armorGroups = [];
    private readonly List<ProjectedPose> _renderedPoses = [];
    private readonly Vector4[] _moduleColors = new Vector4[ModuleColorCount];
    private readonly RenderTexture _rt;
    private readonly float _cameraHeight;
    private readonly float _dirtyEpsilonSq;
    private readonly float _leverSq;
    private readonly Matrix4x4 _projection;
    private float _interval = -1;
    private float _timer;
    private int _renderedVersion = -1;

    /// <param name="rt">Owned by the caller. Its colours have premultiplied alpha.</param>
    /// <param name="orthoSize">Half the height of the picture, in metres.</param>
    public TopModuleRTPainter(RenderTexture rt, float cameraHeight, float orthoSize)
    {
        _rt = rt;
        _cameraHeight = cameraHeight;
        _projection = Projection.Ortho(orthoSize, aspect: 1, NearClip, FarClip);
        _dirtyEpsilonSq = MathF.Pow(2 * orthoSize / rt.Width * DirtyTexels, 2);
        _leverSq = orthoSize * orthoSize;
        for (int state = 1; state < ModuleColorCount; state++)
            _moduleColors[state] = (Vector4)InternalModuleComponent.GetDisplayStateColor(state);
    }

    public GraphicsDevice Device { get; init; } = SceneHost.Current.Service<RenderPipeline>().Device;

    /// <summary>Sets the minimum seconds between two pictures, and renders in the next tick. A negative value stops the rendering.</summary>
    public void SetInterval(float interval)
    {
        _interval = _timer = interval;
        _renderedVersion = -1;
    }

    /// <summary>Returns whether the texture has a new picture.</summary>
    /// <param name="position">Centre of the picture.</param>
    /// <param name="rotation">Its forward axis points up in the picture.</param>
    public bool Tick(float dt, BaseModuleDisplayManager? manager, Vector3 position, Quaternion rotation)
    {
        if (manager is null || _interval < 0)
            return false;

        _timer += dt;
        if (_timer < _interval)
            return false;

        _timer = 0;
        if (manager.DrawVersion == _renderedVersion && !HasMoved(manager, position, rotation))
            return false;
        if (DamageReplayAssetManager.Instance.topSchematicMat is not { } material)
            return false;

        manager.SyncProxyRoots();
        bool isWhole = Render(manager, new CameraView(position + Vector3.Transform(Vector3.UnitY * _cameraHeight, rotation), rotation * LookDown, _projection, _rt.Size), material);
        _renderedVersion = isWhole ? manager.DrawVersion : -1;
        _renderedPoses.Clear();
        for (int i = 0; i < manager.ProxyRoots.Count; i++)
            _renderedPoses.Add(ProjectedPose.Of(manager.ProxyRoots[i], position, rotation));
        return true;
    }

    public void Dispose()
    {
        _cmd.Clear();
        _drawItems.Clear();
        _armorGroups.Clear();
        _renderedPoses.Clear();
    }

    private static Vector4 AsId(int number) => new(number / 255f, 0, 0, 0);

    private bool HasMoved(BaseModuleDisplayManager manager, Vector3 position, Quaternion rotation)
    {
        if (manager.ProxyRoots.Count != _renderedPoses.Count)
            return true;

        for (int i = 0; i < _renderedPoses.Count; i++)
        {
            ProjectedPose was = _renderedPoses[i], now = ProjectedPose.Of(manager.ProxyRoots[i], position, rotation);

            // A rotation counts by how far it moves a point at the edge of the picture.
            float turnSq = MathF.Max((now.right - was.right).LengthSquared(), MathF.Max((now.up - was.up).LengthSquared(), (now.forward - was.forward).LengthSquared()));
            if ((now.position - was.position).LengthSquared() > _dirtyEpsilonSq || turnSq * _leverSq > _dirtyEpsilonSq)
                return true;
        }

        return false;
    }

    /// <returns>False if some meshes have not yet reached the GPU.</returns>
    private bool Render(BaseModuleDisplayManager manager, in CameraView view, Material material)
    {
        CollectDrawItems(manager, view);
        RenderTexture ids = Device.Temporary.Rent(_rt.Info with { Filter = TextureFilter.Nearest }, PixelFormat.Depth32F);
        _cmd.Clear();
        _cmd.PushDebugGroup("TopModuleRT");
        _cmd.SetTarget(ids);
        _cmd.ClearColor(Vector4.Zero);
        _cmd.ClearDepth();
        _cmd.SetView(view);
        PaintShells(material);
        PaintModules(material);

        _cmd.SetTarget(_rt);
        _cmd.ClearColor(Vector4.Zero);
        if (_drawItems.Count > 0)
        {
            _cmd.SetTexture(IdTarget, ids);
            _cmd.SetGlobal(Texel, new Vector4(_rt.Width, _rt.Height, 1f / _rt.Width, 1f / _rt.Height));
            _cmd.SetGlobal(ModuleColors, _moduleColors);
            _cmd.SetGlobal(ShellCount, new Vector4(_armorGroups.Count, 0, 0, 0));
            _cmd.SetGlobal(Bounds, PaddedBounds(view));
            _cmd.DrawFullscreen(material, CompositePass);
        }

        _cmd.Close();
        bool isWhole = Device.SubmitReady(_cmd);
        Device.Temporary.Return(ids);
        return isWhole;
    }

    private void CollectDrawItems(BaseModuleDisplayManager manager, in CameraView view)
    {
        _drawItems.Clear();
        _armorGroups.Clear();
        for (int i = 0; i < manager.DrawEntries.Count; i++)
        {
            ModuleDrawEntry entry = manager.DrawEntries[i];
            if (entry.filter.Mesh is not { } mesh)
                continue;

            int group = entry.isHitBox ? ResolveArmorGroup(entry, view.Project(entry.transform.Position).Z) : -1;
            _drawItems.Add(new DrawItem(mesh, entry.transform.Matrix, entry.isHitBox, group, entry.module?.Component?.GetDisplayStateId() ?? 0));
        }
    }

    /// <summary>Groups plates that move together. Returns -1 if no id is left.</summary>
    private int ResolveArmorGroup(in ModuleDrawEntry plate, float depth)
    {
        for (int i = 0; i < _armorGroups.Count; i++)
        {
            if (_armorGroups[i].Root != plate.transform.Parent)
                continue;

            _armorGroups[i] = _armorGroups[i] with { Depth = MathF.Min(_armorGroups[i].Depth, depth) };
            return i;
        }

        if (_armorGroups.Count == MaxArmorGroups)
            return -1;

        _armorGroups.Add(new ArmorGroup(_armorGroups.Count, plate.transform.Parent, depth, plate.isOutlined));
        return _armorGroups.Count - 1;
    }

    /// <summary>Draws the lowest group first, so that a turret covers its hull.</summary>
    private void PaintShells(Material material)
    {
        _armorGroups.Sort(static (a, b) => a.Depth != b.Depth ? b.Depth.CompareTo(a.Depth) : a.Index.CompareTo(b.Index));
        for (int rank = 0; rank < _armorGroups.Count; rank++)
        {
            ArmorGroup group = _armorGroups[rank];
            _cmd.SetGlobal(ShellId, AsId(rank + 1 + (group.IsOutlined ? OutlinedShellFlag : 0)));
            foreach (DrawItem item in _drawItems)
            {
                if (item.group == group.Index)
                    Draw(item, material, ShellPass);
            }
        }
    }

    private void PaintModules(Material material)
    {
        int ordinal = 0;
        foreach (DrawItem item in _drawItems)
        {
            if (item.isShell)
                continue;

            ordinal = Math.Min(ordinal + 1, MaxModuleOrdinal);
            _cmd.SetGlobal(ModuleId, AsId(ordinal));
            _cmd.SetGlobal(StateId, AsId(item.stateId));
            Draw(item, material, ModulePass);
        }

        foreach (DrawItem item in _drawItems)
        {
            if (item.stateId < GhostStateThreshold)
                continue;

            _cmd.SetGlobal(StateId, AsId(item.stateId));
            Draw(item, material, GhostPass);
        }
    }

    private void Draw(in DrawItem item, Material material, int pass)
    {
        for (int part = 0; part < item.mesh.SubMeshes.Length; part++)
            _cmd.DrawMesh(item.mesh, item.matrix, material, pass, part);
    }

    /// <summary>The part of the picture that is not empty, from -1 to 1: left, bottom, right, top.</summary>
    private Vector4 PaddedBounds(in CameraView view)
    {
        Matrix4x4 toPicture = Matrix4x4.CreateTranslation(-view.Position) * view.Matrix;
        Vector2 min = new(float.MaxValue), max = new(float.MinValue);
        foreach (DrawItem item in _drawItems)
        {
            Bounds box = item.mesh.Bounds.Transformed(item.matrix * toPicture);
            min = Vector2.Min(min, box.Min.AsVector2());
            max = Vector2.Max(max, box.Max.AsVector2());
        }

        Vector2 padding = new Vector2(2 * BoundsPaddingTexels) / new Vector2(_rt.Width, _rt.Height);
        (min, max) = (min - padding, max + padding);
        return Vector4.Clamp(new Vector4(min.X, min.Y, max.X, max.Y), -Vector4.One, Vector4.One);
    }

    /// <param name="group">Group of a plate; -1 for a module, or if there are too many groups.</param>
    /// <param name="stateId">State of a module; 0 for a plate.</param>
    private readonly record struct DrawItem(Mesh mesh, Matrix4x4 matrix, bool isShell, int group, int stateId);

    private readonly record struct ArmorGroup(int Index, Transform? Root, float Depth, bool IsOutlined);

    /// <summary>Pose of a part of the unit in the picture, in metres.</summary>
    private readonly record struct ProjectedPose(Vector2 position, Vector2 right, Vector2 up, Vector2 forward)
    {
        public static ProjectedPose Of((Transform Proxy, Transform Real) root, Vector3 origin, Quaternion rotation)
        {
            Transform part = root.Real.Object.Exists() ? root.Real : root.Proxy;
            Quaternion inverse = Quaternion.Conjugate(rotation);
            return new ProjectedPose(Flat(part.Position - origin), Flat(part.Right), Flat(part.Up), Flat(part.Forward));

            Vector2 Flat(Vector3 offset)
            {
                Vector3 seen = Vector3.Transform(offset, inverse);
                return new Vector2(seen.X, seen.Z);
            }
        }
    }
}
