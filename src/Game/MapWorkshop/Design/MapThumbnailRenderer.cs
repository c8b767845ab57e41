namespace Vantrel.Core;

/// <summary>Renders the thumbnail of a player-built map, seen from the south and above.</summary>
internal static class MapThumbnailRenderer
{
    private const int Width = 480, Height = 270;

    /// <summary>Foreshortening of the oblique view: height of flat land in the picture, divided by its depth on the map.</summary>
    private const float Tilt = 0.55f;

    private static readonly Vector3 Backdrop = new(0.09f, 0.12f, 0.15f), Rock = new(0.42f, 0.4f, 0.37f), Sea = new(0.13f, 0.27f, 0.36f);

    /// <summary>Draws the thumbnail, which takes a moment. Null if the map has no ground of its own, or if the design is invalid.</summary>
    public static Texture? Draw(DIYMapUserDefined design)
    {
        if (MapDesignValidator.FindFault(design) is not null)
            return null;

        (DIYMapBaseData Definition, DIYMapItemComponentJson Json)[] items = [.. design.rules.Select(Read).OfType<(DIYMapBaseData, DIYMapItemComponentJson)>()];
        Bounds area = items.Select(static item => item.Json).OfType<DIYMapTerrainItemComponentJson>().Select(AreaOf).Aggregate(Bounds.Empty, static (all, ground) => all.Union(ground));
        if (area.IsEmpty)
            return null;

        // Fill the picture with the centre of the land.
        float scale = MathF.Max(Width / area.Size.X, Height / (area.Size.Z * Tilt));
        var land = new HeightRaster(area.Center - new Vector3(Width, 0, Height / Tilt) / (2 * scale), scale);
        foreach ((DIYMapBaseData definition, DIYMapItemComponentJson json) in items.OrderBy(static item => item.Json is not DIYMapTerrainItemComponentJson))
        {
            if (json is DIYMapTerrainItemComponentJson ground)
                land.AddTerrain(ground, ColourOf(definition));
            else if (json is DIYMapPropItemComponentJson)
                land.AddItem(definition, json, ColourOf(definition));
        }

        if (design.sceneInfo.isOceanEnabled)
            land.AddWater(design.sceneInfo.oceanHeight);
        return land.Paint();
    }

    /// <summary>The map whose landscape a design is built on; null if there is none.</summary>
    public static MapData? FindLandscape(DIYMapUserDefined design) => design.rules.Select(Read).Select(static item => item?.Json).OfType<DIYMapSubSceneComponentJson>()
        .Select(static json => MapDataManager.Instance.GetMapData(json.pickMapDataName)).FirstOrDefault(static map => map is not DIYMapData);

    private static (DIYMapBaseData Definition, DIYMapItemComponentJson Json)? Read(DIYMapUserDefined.Rule rule)
    {
        if (DIYMapDataManager.Instance.GetData(rule.itemGuid) is not { } definition)
            return null;

        try
        {
            DIYMapItemComponentJson json = definition.CreateJson();
            json.Fill(rule.itemJson);
            return (definition, json);
        }
        catch (BadDataException)
        {
            return null;
        }
    }

    private static Bounds AreaOf(DIYMapTerrainItemComponentJson ground)
    {
        HeightField field = ground.MakeField();
        Vector3 corner = ground.position.ToVector3();
        return new Bounds(corner, corner + new Vector3(field.SizeX, 0, field.SizeZ));
    }

    /// <summary>Average colour of the item's icon, or that of rock if the icon cannot be read.</summary>
    private static Vector3 ColourOf(DIYMapBaseData definition)
    {
        if (!BrushUtil.IsReadable(definition.icon))
            return Rock;

        (Vector3 sum, float weight) = (Vector3.Zero, 1e-3f);
        byte[] pixels = definition.icon!.Levels[0];
        for (int i = 0; i < pixels.Length; i += 4)
            (sum, weight) = (sum + new Vector3(pixels[i], pixels[i + 1], pixels[i + 2]) * pixels[i + 3], weight + pixels[i + 3]);
        return sum / weight / byte.MaxValue;
    }

    /// <summary>Heights and colours of the map, seen from above.</summary>
    private sealed class HeightRaster(Vector3 corner, float scale)
    {
        private const int Depth = (int)(Height / Tilt);

        private readonly float[,] _heights = new float[Width, Depth];
        private readonly Vector3[,] _colours = new Vector3[Width, Depth];
        private float _lowest = float.MaxValue;

        public void AddTerrain(DIYMapTerrainItemComponentJson ground, Vector3 colour)
        {
            HeightField field = ground.MakeField();
            Vector3 start = ground.position.ToVector3();
            _lowest = MathF.Min(_lowest, start.Y + field.Heights.Min());
            Fill(start, start + new Vector3(field.SizeX, 0, field.SizeZ), place =>
            {
                (float x, float z) = (place.X - start.X, place.Y - start.Z);
                float height = field.HeightAt(x, z), slope = MathF.Abs(field.HeightAt(x + 2, z) - height) + MathF.Abs(field.HeightAt(x, z + 2) - height);
                return (start.Y + height, Vector3.Lerp(colour, Rock, Math.Clamp(slope / 2 - 0.3f, 0, 1)));
            });
        }

        /// <summary>Draws an item as a block of its size.</summary>
        public void AddItem(DIYMapBaseData definition, DIYMapItemComponentJson json, Vector3 colour)
        {
            Vector3 size = definition.worldBoundsSize * json.localScale.ToVector3(), middle = json.position.ToVector3();
            Quaternion back = Quaternion.Inverse(Turn.Euler(0, json.eulerAngles.y, 0));
            var extents = new Vector3(new Vector2(size.X, size.Z).Length() / 2);
            Fill(middle - extents, middle + extents, place =>
            {
                Vector3 within = Vector3.Transform(new Vector3(place.X - middle.X, 0, place.Y - middle.Z), back);
                return MathF.Abs(within.X) <= size.X / 2 && MathF.Abs(within.Z) <= size.Z / 2 ? (middle.Y + size.Y, colour) : null;
            });
        }

        public void AddWater(float level)
        {
            _lowest = MathF.Max(_lowest, level);
            for (int x = 0; x < Width; x++)
            {
                for (int z = 0; z < Depth; z++)
                {
                    if (_heights[x, z] < level)
                        (_heights[x, z], _colours[x, z]) = (level, Vector3.Lerp(_colours[x, z], Sea, Math.Clamp(0.6f + (level - _heights[x, z]) / 10, 0, 1)));
                }
            }
        }

        /// <summary>
        /// Draws the columns from front to back with the floating horizon algorithm: only what is higher than everything before it is visible.
        /// </summary>
        public Texture Paint()
        {
            byte[] pixels = new byte[Width * Height * 4];
            for (int x = 0; x < Width; x++)
            {
                for (int z = 0, seen = 0; z < Depth; z++)
                {
                    bool isLand = IsLand(x, z);
                    int top = Math.Min(Height, (int)((z + 1) * Tilt + (isLand ? (_heights[x, z] - _lowest) * scale : 0)));
                    float light = 1 + Math.Clamp((_heights[x, z] - _heights[Math.Max(x - 1, 0), z]) * scale * 0.5f, -0.45f, 0.35f);
                    for (; seen < top; seen++)
                        Set(seen * Width + x, isLand ? _colours[x, z] * light : Backdrop);
                }
            }

            return new Texture(new TextureInfo(Width, Height, PixelFormat.Rgba8Srgb) { Wrap = TextureWrap.Clamp }, [pixels]) { KeepsPixels = true };

            void Set(int pixel, Vector3 colour)
            {
                colour = Vector3.Clamp(colour, Vector3.Zero, Vector3.One) * byte.MaxValue;
                (pixels[pixel * 4], pixels[pixel * 4 + 1], pixels[pixel * 4 + 2], pixels[pixel * 4 + 3]) = ((byte)colour.X, (byte)colour.Y, (byte)colour.Z, byte.MaxValue);
            }
        }

        /// <summary>True if the cell is not empty.</summary>
        private bool IsLand(int x, int z) => _colours[x, z] != Vector3.Zero;

        /// <summary>Samples height and colour of each cell between two corners. A cell that already has a greater height keeps it.</summary>
        private void Fill(Vector3 from, Vector3 to, Func<Vector2, (float Height, Vector3 Colour)?> look)
        {
            for (int x = Column(from.X - corner.X, Width); x < Column(to.X - corner.X, Width); x++)
            {
                for (int z = Column(from.Z - corner.Z, Depth); z < Column(to.Z - corner.Z, Depth); z++)
                {
                    if (look(new Vector2(corner.X + x / scale, corner.Z + z / scale)) is { } found && (!IsLand(x, z) || found.Height > _heights[x, z]))
                        (_heights[x, z], _colours[x, z]) = found;
                }
            }

            int Column(float metres, int most) => (int)Math.Clamp(metres * scale, 0, most);
        }
    }
}
