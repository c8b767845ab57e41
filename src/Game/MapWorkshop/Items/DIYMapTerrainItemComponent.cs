using System.Globalization;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core;

/// <summary>Terrain that the player shapes: a heightmap with a mesh and a collider. It is never rotated or scaled.</summary>
public sealed partial class DIYMapTerrainItemComponent : DIYMapItemComponent<DIYMapTerrainItemComponentJson>
{
    private const int MaxCells = 65_536;
    /// <summary>
    /// In metres: how far above and below the terrain other ground is searched
    /// when the terrain is laid over that, and the gap left between the two.
    /// </summary>
    private const float OverlapReach = 500, OverlapGap = 0.01f;

    private HeightField _field = null!;
    private TerrainCollider _collider = null!;

    /// <summary>
    /// Whether each vertex was changed since the terrain was built or its record last written. Unchanged vertices keep their stored height.
    /// </summary>
    private bool[] _isTouched = [];

    /// <summary>The record's list of heights, as last read or written. If the record has another list, its heights were replaced.</summary>
    private List<int> _knownHeights = [];

    /// <summary>Dirty regions of mesh and collider: changes since the last update.</summary>
    private GridRegion _meshDirty = GridRegion.None, _colliderDirty = GridRegion.None;

    private bool IsLevel => !_field.Heights.AsSpan().ContainsAnyExcept(0f);
    private bool IsOfWantedSize => (Json.widthX, Json.widthZ, Json.density) == (Json.serializedWidthX, Json.serializedWidthZ, Json.serializedDensitiy);

    public DIYMapTerrainItemComponentJson terrainJson => Json;

    public override IReadOnlyList<(string Name, string TextKey, Action Run)> Actions =>
    [
        (nameof(ResizeTerrain), nameof(ResizeTerrain), ResizeTerrain), (nameof(OverlapTerrain), nameof(OverlapTerrain), OverlapTerrain),
        ("FalttenTerrain", "FlattenTerrain", FlattenTerrain)
    ];

    public bool isValidateSize() => Json.sizeX >= 1 && Json.sizeZ >= 1 && (long)Json.sizeX * Json.sizeZ < MaxCells;

    /// <summary>Heights in a part of the grid; 0 beyond its last row and column.</summary>
    public float[,] GetHeights(int xBase, int zBase, int width, int height)
    {
        float[,] heights = new float[width, height];
        for (int i = 0; i < Math.Min(width, _field.CellsX + 1 - xBase); i++)
        {
            for (int j = 0; j < Math.Min(height, _field.CellsZ + 1 - zBase); j++)
                heights[i, j] = _field[xBase + i, zBase + j];
        }

        return heights;
    }

    /// <summary>Sets heights. The mesh is updated by <see cref="UpdateMesh"/>.</summary>
    public void SetHeights(int xBase, int zBase, float[,] heights)
    {
        for (int i = 0; i < Math.Min(heights.GetLength(0), _field.CellsX + 1 - xBase); i++)
        {
            for (int j = 0; j < Math.Min(heights.GetLength(1), _field.CellsZ + 1 - zBase); j++)
                SetHeight((zBase + j) * (_field.CellsX + 1) + xBase + i, heights[i, j]);
        }
    }

    public float[] CaptureVertexHeights() => [.. _field.Heights];

    /// <summary>Sets the heights of all vertices. Ignores a list of another length.</summary>
    public void ApplyVertexHeights(IReadOnlyList<float>? heights)
    {
        if (heights?.Count != _field.Heights.Length)
            return;

        for (int i = 0; i < heights.Count; i++)
            SetHeight(i, heights[i]);
    }

    /// <summary>Updates the mesh, and optionally the collider, in their dirty regions.</summary>
    public void UpdateMesh(bool isColliderUpdate)
    {
        if (!_meshDirty.IsNone)
            RefreshMesh(_meshDirty);
        _meshDirty = GridRegion.None;
        if (!isColliderUpdate || _colliderDirty.IsNone)
            return;

        _collider.HeightsChanged(_colliderDirty.FromX, _colliderDirty.FromZ, _colliderDirty.ToX, _colliderDirty.ToZ);
        _colliderDirty = GridRegion.None;
    }

    public override void SerializeProperty()
    {
        base.SerializeProperty();
        bool isNew = Json.heightArray.Count != _field.Heights.Length;
        Json.heightArray = IsLevel && IsOfWantedSize ? []
            : [.. _field.Heights.Select((height, i) => isNew || _isTouched[i] ? (int)MathF.Round(height * DIYMapTerrainItemComponentJson.Millimetres) : Json.heightArray[i])];
        _knownHeights = Json.heightArray;
        Array.Clear(_isTouched);
    }

    public void ResizeTerrain()
    {
        string? refusal =
            IsOfWantedSize ? "SameSize"
            : !IsLevel ? "NewTerrainToResize"
            : null;
        if (refusal is not null || !isValidateSize())
        {
            GameDialog.ShowToast(refusal is null ? DescribeOverflow() : LocalizationManager.Get(refusal));
            return;
        }

        if (Workshop?.FindExceededLimit([new DIYMapTerrainItemComponentJson { widthX = Json.widthX, widthZ = Json.widthZ, density = Json.density }], replaced: Json) is { } excess)
        {
            GameDialog.ShowToast(excess);
            return;
        }

        SerializeProperty();
        var step = new MapDIYSetPropsCommand(this, RecordJson.Write(Json));
        Json.heightArray = [];
        Build();
        step.CaptureAfter();
        Workshop?.ExecuteCommand(step);
    }

    /// <summary>Changes the heights so that the terrain covers the other ground on the map, whether that lies below or above.</summary>
    public void OverlapTerrain() => Reshape(() =>
    {
        _collider.Enabled = false;
        for (int i = 0; i < _field.Heights.Length; i++)
        {
            Vector3 corner = Transform.Position + _field.Corner(i % (_field.CellsX + 1), i / (_field.CellsX + 1));
            if (Find(corner - Vector3.UnitY * OverlapGap, out RayHit hit) || Find(corner + Vector3.UnitY * (OverlapReach + OverlapGap), out hit))
                SetHeight(i, hit.Point.Y + OverlapGap - Transform.Position.Y);
        }

        _collider.Enabled = true;

        static bool Find(Vector3 from, out RayHit hit) => Physics.Raycast(from, -Vector3.UnitY, out hit, OverlapReach, 1 << SceneLayers.TerrainLayer);
    });

    public void FlattenTerrain() => GameDialog.Ask(LocalizationManager.Get("FlattenConfirm"), () =>
    {
        if (!Object.Exists())
            return;

        Reshape(() =>
        {
            Json.heightArray = _knownHeights = [];
            ApplyVertexHeights(new float[_field.Heights.Length]);
        });
    });

    public override void OnSelect()
    {
        base.OnSelect();
        _grassRenderer?.TryRefresh();
    }

    public override void OnDeselect()
    {
        base.OnDeselect();
        _grassRenderer?.TryRefresh();
    }

    /// <summary>Removes any rotation and scale.</summary>
    public override void OnMoved() => (Transform.Rotation, Transform.LocalScale) = (Quaternion.Identity, Vector3.One);

    /// <summary>Updates the grass when all items are on the map, since none grows below roads and floors.</summary>
    public override void OnSceneLoaded()
    {
        base.OnSceneLoaded();
        _grassRenderer?.TryRefresh();
    }

    protected override void BeforePlacing() => (Json.eulerAngles, Json.localScale) = (default, SerializeVector3.One);

    protected override void OnPlaced()
    {
        Object.Layer = SceneLayers.TerrainLayer;
        _collider = Object.Add<TerrainCollider>();
        if (!runtimeMode)
            Object.Add<DIYMapComponentViewData>(view => view.itemComponent = this);
        AddLook();
        Build();
        Listen(RPNGraphicSetting.OnGraphicChanged, _ => SwitchGrass());
    }

    protected override void OnFrame(float dt)
    {
        if (isEdit)
            OnJsonChanged();
    }

    protected override void OnJsonChanged()
    {
        RefreshLook();
        if (Json.heightArray != _knownHeights)
            ApplyHeights();
        SwitchGrass();
    }

    /// <summary>The message that the grid is too large, with the highest valid density if there is one.</summary>
    private string DescribeOverflow()
    {
        string overflow = LocalizationManager.Get("VertexOverflow");
        double maxDensity = Math.Floor(100 * Math.Sqrt((MaxCells - 1) / ((double)Json.widthX * Json.widthZ))) / 100;
        return double.IsFinite(maxDensity) && maxDensity > 0
            ? $"{overflow}\n{LocalizationManager.Label(LocalizationManager.Get("DIY_Density"), string.Create(CultureInfo.InvariantCulture, $"≤ {maxDensity:0.##}"))}" : overflow;
    }

    /// <summary>Changes heights as one undoable command.</summary>
    private void Reshape(Action change)
    {
        var step = new MapDIYTerrainBrushCommand(this, CaptureVertexHeights());
        change();
        UpdateMesh(isColliderUpdate: true);
        step.CaptureAfterState();
        if (step.HasChanged())
            Workshop?.ExecuteCommand(step);
    }

    /// <summary>Applies the record's heights. An empty list means level ground.</summary>
    private void ApplyHeights()
    {
        if ((Json.heightArray.Count == 0 || Json.heightArray.Count == (Json.serializedSizeX + 1) * (Json.serializedSizeZ + 1)) &&
            (Json.serializedSizeX, Json.serializedSizeZ, 1 / Json.serializedDensitiy) != (_field.CellsX, _field.CellsZ, _field.CellSize))
        {
            Build();
            return;
        }

        _knownHeights = Json.heightArray;
        ApplyVertexHeights(_knownHeights.Count == 0 ? new float[_field.Heights.Length] : [.. _knownHeights.Select(static height => height / DIYMapTerrainItemComponentJson.Millimetres)]);
        UpdateMesh(isColliderUpdate: true);
    }

    private void SetHeight(int corner, float height)
    {
        if (_field.Heights[corner] == height)
            return;

        _isTouched[corner] = true;
        _field.Heights[corner] = height;
        (int z, int x) = Math.DivRem(corner, _field.CellsX + 1);
        (_meshDirty, _colliderDirty) = (_meshDirty.Including(x, z), _colliderDirty.Including(x, z));
    }

    private void Build()
    {
        _field = Json.MakeField();
        _knownHeights = Json.heightArray;
        _isTouched = new bool[_field.Heights.Length];
        _collider.Field = _field;
        (_meshDirty, _colliderDirty) = (GridRegion.None, GridRegion.None);
        BuildMesh();
        RefreshGrass();
    }

    /// <summary>A rectangular part of the grid, including both corners.</summary>
    private readonly record struct GridRegion(int FromX, int FromZ, int ToX, int ToZ)
    {
        public static readonly GridRegion None = new(int.MaxValue, int.MaxValue, -1, -1);

        public bool IsNone => ToX < 0;

        public GridRegion Including(int x, int z) => new(Math.Min(FromX, x), Math.Min(FromZ, z), Math.Max(ToX, x), Math.Max(ToZ, z));
    }
}
