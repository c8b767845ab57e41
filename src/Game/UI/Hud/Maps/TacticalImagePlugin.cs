namespace Vantrel.Core;

/// <summary>All tiles of the map at once, in a square. Its "mm-image" is a <see cref="FractionPanel"/>.</summary>
public sealed class TacticalImagePlugin : MinimapPlugin
{
    private FractionPanel _imageContainer = null!;

    public override void Start()
    {
        _imageContainer = MinimapUtil.Find<FractionPanel>(Host.MinimapRoot, "mm-image")!;
        MinimapUtil.EnsureMiniMapData();
        if (MinimapUtil.ComputeWorldBounds(-1) is not { Width: > 0 } all)
            return;

        (Host.WorldBounds, Host.BatchIndex) = (MinimapUtil.MakeSquareBounds(all), 0);
        AddTiles();
    }

    /// <summary>Adds the tiles as soon as they have images: those that the game renders itself arrive some frames later.</summary>
    public override void Tick(float deltaTime)
    {
        if (_imageContainer.Children.Count == 0 && Host.BatchIndex >= 0)
            AddTiles();
    }

    public override void Stop() => _imageContainer.Children.Clear();

    private void AddTiles()
    {
        RectF world = Host.WorldBounds;
        MiniMapData? map = MapDataManager.Instance.currentMap?.miniMapData;
        for (int i = 0; i < map?.batchs.Length; i++)
        {
            if (map.GetTexture(i) is not { } picture)
                continue;

            Vector3 start = map.batchs[i].startPoint;
            _imageContainer.Children.Add(new Icon
            {
                Classes = { "mm-image" },
                Sprite = UiSprite.Of(picture),
                IsHitTestVisible = false,
                [FractionPanel.XProperty] = (double)(start.X - world.X) / world.Width,
                [FractionPanel.YProperty] = 1.0 - (start.Z + map.batchSize - world.Y) / world.Height,
                [FractionPanel.WProperty] = (double)map.batchSize / world.Width,
                [FractionPanel.HProperty] = (double)map.batchSize / world.Height
            });
        }
    }
}
