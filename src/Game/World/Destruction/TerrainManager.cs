namespace Vantrel.Core;

/// <summary>What a brush does to the ground. Maps store the numbers.</summary>
public enum TerrainPaintPass { RaiseOrLower = 0, SetHeight = 1 }

/// <summary>Raised when a shell hits the ground and may dig a crater.</summary>
public sealed class CraterDugEvent : IVtrEvent
{
    public Vector3 Place;
    public float Size;
}

/// <summary>
/// Presses craters into the ground on its own object. They stay shallow enough to drive through, since the navmesh is not
/// rebuilt, and are removed with the map.
/// </summary>
public sealed class TerrainManager : SceneComponent
{
    public const string BrushName = "softbrush.tex";

    /// <summary>Maximum depth below the original ground, however many shells hit.</summary>
    public const float MaxCraterDepth = 0.8f;

    /// <summary>Craters in dry ground stay at least this far above the water, in metres.</summary>
    private const float Freeboard = 0.05f;

    /// <summary>Depth of a stroke with an opacity of 1, as a multiple of the brush's width.</summary>
    private const float DepthPerOpacity = 100;
    private const float MobilePauseSeconds = 0.25f;

    public bool allowDeform = true;

    /// <summary>Opacity of a stroke; a negative one digs.</summary>
    public float brushOpacity = -0.001f;

    /// <summary>Target height for <see cref="TerrainPaintPass.SetHeight"/>.</summary>
    public float brushHeight = 5;
    public TerrainPaintPass brushPass;

    /// <summary>Original heights of the changed samples. They must be restored, since the map's bundle may stay loaded after the battle.</summary>
    private readonly Dictionary<int, float> _heightMapBackup = [];
    private TerrainCollider? _terrain;
    private TerrainRenderer? _renderer;
    private float _lastHitTime = float.NegativeInfinity;

    /// <summary>
    /// The brush: the strength of a stroke at each point, from 0 to 1. A height field, since it is
    /// also read where nothing is drawn.
    /// </summary>
    public HeightField? paintTexture { get; private set; }

    /// <summary>Whether this ground lies around the playable map. Aircraft and shells hit it.</summary>
    public static bool IsBackdrop(Collider ground) => ground.Object.Get<TerrainRenderer>() is { IsBackdrop: true };

    /// <summary>Digs a crater where the battle and the settings allow it.</summary>
    public void DestroyTerrain(Vector3 rayHitPoint, float craterSizeInMeters)
    {
        if (!allowDeform || !GameDataManager.OfflineMode.Get() || CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform != EToggleOption.opened ||
            GameDataManager.isMobile && GameTime.Now - _lastHitTime < MobilePauseSeconds)
        {
            return;
        }

        _lastHitTime = GameTime.Now;
        Dig(rayHitPoint, craterSizeInMeters);
        CraterDugEvent crater = RecyclableVtrEvent.Get<CraterDugEvent>();
        (crater.Place, crater.Size) = (rayHitPoint, craterSizeInMeters);
        VtrEventManager.DispatchEvent(crater);
    }

    public void Dig(Vector3 position, float size) => PaintAndApply(new TerrainEditInfo(position - Transform.Position, size, brushOpacity, brushHeight, brushPass));

    public void PaintAndApply(TerrainEditInfo info)
    {
        if (_terrain?.Field is not { } ground || paintTexture is null || !(info.rect.Width > 0))
            return;

        int fromX = Math.Max(0, (int)MathF.Ceiling(info.rect.X / ground.CellSize)), toX = Math.Min(ground.CellsX, (int)((info.rect.X + info.rect.Width) / ground.CellSize));
        int fromZ = Math.Max(0, (int)MathF.Ceiling(info.rect.Y / ground.CellSize)), toZ = Math.Min(ground.CellsZ, (int)((info.rect.Y + info.rect.Height) / ground.CellSize));
        bool hasChanged = false;
        for (int z = fromZ; z <= toZ; z++)
        {
            for (int x = fromX; x <= toX; x++)
                hasChanged |= Paint(ground, x, z, info);
        }

        if (!hasChanged)
            return;

        HeightsChanged(fromX, fromZ, toX, toZ);
        Skidmarks.instance?.Erase(info.rect with { X = info.rect.X + Transform.Position.X, Y = info.rect.Y + Transform.Position.Z });
    }

    /// <summary>Restores the original heights, without an update of the ground's collider and picture: see <see cref="FillCraters"/>.</summary>
    public void BackUpTerrain()
    {
        foreach ((int sample, float height) in _heightMapBackup)
            _terrain!.Field!.Heights[sample] = height;
        _heightMapBackup.Clear();
    }

    /// <summary>Removes all craters while the map is in use: also updates the collider and the picture of the ground.</summary>
    public void FillCraters()
    {
        if (_heightMapBackup.Count == 0)
            return;

        int width = _terrain!.Field!.CellsX + 1;
        int[] columns = [.. _heightMapBackup.Keys.Select(sample => sample % width)], rows = [.. _heightMapBackup.Keys.Select(sample => sample / width)];
        BackUpTerrain();
        HeightsChanged(columns.Min(), rows.Min(), columns.Max(), rows.Max());
    }

    protected override void OnCreated() => (_terrain, _renderer) = (Object.Get<TerrainCollider>(), Object.Get<TerrainRenderer>());
    protected override void OnFirstFrame() => SimpleResourceManager.Instance.LoadSceneScopedAsset<HeightField>(BrushName, brush => paintTexture = brush);
    protected override void OnRemoved() => BackUpTerrain();

    private void HeightsChanged(int fromX, int fromZ, int toX, int toZ)
    {
        _terrain!.HeightsChanged(fromX, fromZ, toX, toZ);
        _renderer?.HeightsChanged(fromX, fromZ, toX, toZ);
    }

    private bool Paint(HeightField ground, int x, int z, in TerrainEditInfo info)
    {
        int sample = z * (ground.CellsX + 1) + x;
        float height = ground.Heights[sample], built = GetOriginalHeight(ground, x, z), shore = OceanManager.Instance.GetSeaLevel() - Transform.Position.Y;
        if (IsAtWaterline(ground, x, z, shore))
            return false;

        float strength = paintTexture!.HeightAt(
            (x * ground.CellSize - info.rect.X) / info.rect.Width * paintTexture.SizeX, (z * ground.CellSize - info.rect.Y) / info.rect.Height * paintTexture.SizeZ);
        float depth = info.opacity * DepthPerOpacity * info.rect.Width;

        // The total depth decreases towards the rim, or repeated hits would dig a pit with vertical walls.
        float lowest = built - MaxCraterDepth * strength;
        if (built > shore)
            lowest = MathF.Max(lowest, shore + Freeboard);

        float wanted = info.pass == TerrainPaintPass.SetHeight ? float.Lerp(height, info.height, MathF.Min(1, MathF.Abs(depth)) * strength) : height + depth * strength;
        wanted = MathF.Max(wanted, MathF.Min(lowest, height));
        if (wanted == height)
            return false;

        _heightMapBackup.TryAdd(sample, built);
        ground.Heights[sample] = wanted;
        return true;
    }

    /// <summary>Whether the edge of the water lies between this sample and a neighbour. That edge would move if either one sank.</summary>
    private bool IsAtWaterline(HeightField ground, int x, int z, float shore)
    {
        bool isDry = GetOriginalHeight(ground, x, z) > shore;
        for (int nextZ = Math.Max(z - 1, 0); nextZ <= Math.Min(z + 1, ground.CellsZ); nextZ++)
        {
            for (int nextX = Math.Max(x - 1, 0); nextX <= Math.Min(x + 1, ground.CellsX); nextX++)
            {
                if (GetOriginalHeight(ground, nextX, nextZ) > shore != isDry)
                    return true;
            }
        }

        return false;
    }

    private float GetOriginalHeight(HeightField ground, int x, int z)
    {
        int sample = z * (ground.CellsX + 1) + x;
        return _heightMapBackup.GetValueOrDefault(sample, ground.Heights[sample]);
    }

    /// <summary>One stroke of the brush.</summary>
    /// <param name="rect">Along X and Z, from the ground's first corner.</param>
    public readonly record struct TerrainEditInfo(RectF rect, float opacity, float height, TerrainPaintPass pass)
    {
        public TerrainEditInfo(Vector3 pos, float size, float opacity, float height, TerrainPaintPass pass)
            : this(new RectF(pos.X - size / 2, pos.Z - size / 2, size, size), opacity, height, pass)
        {
        }
    }
}
