using static Vantrel.Core.MapData;

namespace Vantrel.ContentBuilder;

/// <summary>Third detail layer of the ground, beside grass, soil and rock.</summary>
public enum ThirdLayer { Crops, Snow, Setts }

/// <summary>The look of a piece of ground.</summary>
/// <param name="Colour">Colour in linear light.</param>
/// <param name="Layers">Weights of grass, soil, the <see cref="ThirdLayer"/> and rock.</param>
public readonly record struct Cover(Vector3 Colour, Vector4 Layers)
{
    public Cover Under(Cover other, float share) => new(Vector3.Lerp(Colour, other.Colour, share), Vector4.Lerp(Layers, other.Layers, share));

    public static Cover operator *(Cover cover, float brightness) => cover with { Colour = cover.Colour * brightness };
}

/// <summary>What grows or lies on the ground: meadows, fields, woods, rock, roads, banks and beaches, paving, snow.</summary>
public sealed class GroundCover(MapFile file, LandUse land)
{
    private static readonly Vector4 Grass = Vector4.UnitX, Soil = Vector4.UnitY, Third = Vector4.UnitZ, Stone = Vector4.UnitW;

    public static readonly Cover Road = new(new(0.2f, 0.163f, 0.11f), Soil), Earth = new(new(0.098f, 0.072f, 0.046f), Soil);
    public static readonly Cover Lush = new(new(0.052f, 0.078f, 0.025f), Grass), Dry = new(new(0.128f, 0.128f, 0.052f), Grass);
    private static readonly Cover ForestFloor = new(new(0.062f, 0.066f, 0.028f), new(0.45f, 0.55f, 0, 0));
    private static readonly Cover Rock = new(new(0.19f, 0.16f, 0.115f), Stone), Gravel = new(new(0.17f, 0.145f, 0.1f), Soil);

    private static readonly Cover Sand = new(new(0.31f, 0.245f, 0.145f), Soil), Chalk = new(new(0.33f, 0.295f, 0.235f), Stone), Granite = new(new(0.07f, 0.066f, 0.066f), Stone);
    private static readonly Cover Concrete = new(new(0.2f, 0.195f, 0.18f), new(0, 0.55f, 0, 0.45f)), Snow = new(new(0.4f, 0.416f, 0.45f), Third);
    public static readonly Cover Slush = new(new(0.2f, 0.185f, 0.17f), new(0, 0.5f, 0.5f, 0));

    /// <summary>Crops have a texture layer of their own only on maps where neither snow nor setts use it.</summary>
    private readonly Vector4 _stalks = LayerOf(file) == ThirdLayer.Crops ? Third : Grass;

    private readonly (Cover Lush, Cover Dry, Cover Wood, Vector3 Crowns) _green = file.Season switch
    {
        Season.Summer => (new(new(0.062f, 0.088f, 0.024f), Grass), new(new(0.19f, 0.165f, 0.06f), Grass), ForestFloor, new(0.022f, 0.037f, 0.014f)),
        Season.Autumn => (new(new(0.074f, 0.078f, 0.027f), Grass), new(new(0.15f, 0.115f, 0.048f), Grass),
            ForestFloor with { Colour = new(0.14f, 0.07f, 0.022f) }, new(0.09f, 0.048f, 0.015f)),
        _ => (Lush, Dry, ForestFloor, new(0.023f, 0.04f, 0.015f))
    };

    /// <summary>A wood from so far away that no ground is seen in it.</summary>
    private Cover Crowns => new(_green.Crowns, Grass);

    public static ThirdLayer LayerOf(MapFile file) =>
        file.IsWinter ? ThirdLayer.Snow : file.Levels.Any(level => level.Paving == Paving.Setts) ? ThirdLayer.Setts : ThirdLayer.Crops;

    /// <param name="texel">Distance of the samples in metres. Ruts and rows that are finer are left out: they would only glitter.</param>
    public Cover At(Vector2 position, float texel)
    {
        float height = land.Height(position), dry = height - Land.WaterLevel;
        if (file.Sea is not null && dry < -6)
            return Sand * 0.4f;

        float grain = Noise.Flat(position, 7, 3), slope = land.HeightsAt(position).SlopeAt(position, Max(1.5f, texel));
        Cover ground = file.IsWinter ? Snowy(position, height, slope, grain, texel) : Green(position, height, slope, grain, texel);
        if (file.Sea is not null && dry < 3.5f)
        {
            // A beach is dark where the waves reach it, and ends in tufts where they never do.
            Cover beach = Sand * ((0.9f + 0.2f * grain) * (0.5f + 0.5f * Noise.SmoothStep(0.15f, 0.55f, dry)));
            ground = ground.Under(beach, Noise.SmoothStep(2.5f, 2.1f, dry + (grain - 0.5f) * 1.6f) * Noise.SmoothStep(0.7f, 0.4f, slope))
                * (slope > 0.5f ? 0.45f + 0.55f * Noise.SmoothStep(0.6f, 1.8f, dry) : 1);
        }

        return Paved(ground, position, grain, texel);
    }

    /// <summary>Ground cover in the distance, where only patches can be told apart. Woods continue those nearby.</summary>
    public Cover FarAway(Vector2 position, float height, float slope, float texel)
    {
        float wood = land.FarWood(position), uneven = Noise.Flat(position, 2 * texel, 2);
        if (file.IsWinter)
            return Snow.Under(Granite, Max(0.85f * wood * Noise.SmoothStep(300, 150, height), Noise.SmoothStep(0.45f, 0.8f, slope + 0.4f * (uneven - 0.5f))));
        if (height < Land.WaterLevel + 1.5f)
            return Sand * 0.6f;

        Cover meadow = _green.Lush.Under(_green.Dry, Noise.SmoothStep(0.3f, 0.9f, uneven));
        return meadow.Under(Sown(land.FarField(position), meadow, texel), Noise.SmoothStep(0.24f, 0.16f, slope)).Under(Crowns, wood);
    }

    /// <summary>Snowy ground. The wind blows crests bare, and snow slides off steep slopes.</summary>
    private Cover Snowy(Vector2 position, float height, float slope, float grain, float texel)
    {
        // Snow holds in gullies and on ledges, however steep the mountain.
        float crest = land.CrestAt(position, 3), road = land.RoadDistance(position), ledges = Noise.Fbm(new Vector3(position.X / 70, height / 8, position.Y / 70), 3);
        float torn = Min(slope, 1.1f) + (Noise.Flat(position, 3 + 2 * texel, 2) - 0.5f) * 0.4f + (ledges - 0.5f) * 0.9f + 0.07f * Math.Clamp(crest, -6, 4);
        Cover ground = Snow * (0.92f + 0.16f * Noise.Flat(position * new Vector2(0.35f, 1), 6, 2));
        ground = ground.Under(new Cover(new(0.2f, 0.16f, 0.09f), Grass), 0.6f * Noise.SmoothStep(0.64f, 0.76f, 0.55f * Noise.Flat(position, 45, 2) + 0.45f * grain));
        ground = ground.Under(Slush, 0.45f * grain * Noise.SmoothStep(0.35f, 0.9f, land.Wood(position)))
            .Under(Granite * (0.6f + 0.9f * grain), Noise.SmoothStep(0.6f, 0.85f, torn));
        float ruts = Noise.SmoothStep(1.5f, 0.5f, texel) * Noise.SmoothStep(0.95f, 0.3f, Abs(road - 1.45f));
        return ground.Under(Slush, 0.5f * Noise.SmoothStep(4.6f, 3, road + (grain - 0.5f) * 2)).Under(Earth, ruts * (0.25f + 0.7f * grain));
    }

    private Cover Paved(Cover ground, Vector2 position, float grain, float texel)
    {
        foreach (LevelFile level in file.Levels)
        {
            float share = level.Paving == Paving.None ? 0 : Noise.SmoothStep(1 + texel, 0, level.Distance(position) + (level.Paving == Paving.Concrete ? 0 : 5 * (grain - 0.7f)));
            if (share == 0)
                continue;

            float wear = Noise.Flat(position, 23, 3);
            ground = ground.Under(level.Paving switch
            {
                Paving.Setts => new Cover(new(0.125f, 0.11f, 0.092f), Third).Under(_green.Wood, 0.6f * Noise.SmoothStep(0.56f, 0.72f, 0.5f * (wear + grain))),
                Paving.Concrete => Slabs(level.Local(position)),
                _ => new Cover(new(0.1f, 0.078f, 0.056f), Soil).Under(_green.Dry, Noise.SmoothStep(0.56f, 0.68f, 0.5f * (wear + grain)))
            } * (0.7f + 0.35f * wear + 0.25f * grain), share);
        }

        foreach (RunwayFile runway in file.Runways)
        {
            if (runway.Surface.Distance(position) < texel)
                ground = ground.Under(Runway(runway.Surface.Local(position)) * (0.85f + 0.3f * grain), 1 - runway.Surface.Distance(position) / texel);
        }

        return ground;
    }

    private static Cover Slabs(Vector2 at) => Concrete * (0.85f + 0.3f * Noise.At(new Vector3(Floor(at.X / 8), 5, Floor(at.Y / 8))));

    /// <summary>A runway with a dashed line down its middle, bars at each end, and black where wheels touch down.</summary>
    private static Cover Runway(Vector2 at)
    {
        float aside = Abs(at.X), fromEnd = RunwayFile.Length / 2 - Abs(at.Y);
        bool isMarked = fromEnd is > 6 and < 36 ? aside is > 2 and < 18 && aside % 4 > 2 : fromEnd > 50 && aside < 0.8f && fromEnd % 50 < 28;
        float rubber = Noise.SmoothStep(9, 2, aside) * Noise.SmoothStep(130, 0, Abs(fromEnd - 190)) * Noise.At(new Vector3(at.X, 0, at.Y / 60));
        return (isMarked ? Concrete with { Colour = new(0.55f) } : Slabs(at) * 0.75f) * (1 - 0.7f * rubber);
    }

    private Cover Green(Vector2 position, float height, float slope, float grain, float texel)
    {
        // Hollows and the river's meadows are lush, crests dry out.
        float dryness = Noise.Flat(position, 55, 3) + 0.35f * grain + 0.12f * Math.Clamp(land.CrestAt(position, 1), -2, 2)
            - 0.2f * Noise.SmoothStep(70, 25, land.RiverDistance(position));
        Cover ground = _green.Lush.Under(_green.Dry, Noise.SmoothStep(0.3f, 1.15f, dryness));

        float wood = land.Wood(position);
        if (wood < 0.3f && land.FieldAt(position) is { } field)
            ground = ground.Under(Sown(field, ground, texel) * (0.86f + 0.28f * grain), Noise.SmoothStep(1, 1.6f + texel, field.ToEdge) * Noise.SmoothStep(0.3f, 0.1f, wood));
        Cover floor = _green.Wood.Under(Crowns, Noise.SmoothStep(100, 300, land.Beyond(position)));
        ground = ground.Under(floor * (0.6f + 0.8f * grain), Noise.SmoothStep(0.35f, 0.9f, wood));

        // Turf tears open on steep banks, and below it lies rock.
        if (slope > 0.4f)
        {
            float torn = slope + (Noise.Flat(position, 3.5f, 2) - 0.5f) * 0.55f;
            Cover rock = file.Sea is null ? Rock : Chalk * (0.6f + 0.4f * grain + 0.18f * Sin(height * 1.3f + 4 * grain));
            ground = ground.Under(Earth * 1.3f, 0.8f * Noise.SmoothStep(0.68f, 0.8f, torn)).Under(rock, Noise.SmoothStep(0.85f, 0.95f, torn));
        }

        float dry = height - Land.WaterLevel;
        ground = WithRoad(ground, land.RoadDistance(position), grain, texel);
        return ground.Under(Gravel * (0.55f + 0.55f * Noise.SmoothStep(-0.1f, 0.35f, dry)),
            Noise.SmoothStep(0.75f, 0.35f, dry + (grain - 0.5f) * 1.4f) * Noise.SmoothStep(45, 35, land.RiverDistance(position)));
    }

    /// <summary>In summer the corn is ripe; in autumn it is stubble or sown anew.</summary>
    private Cover Sown(Field field, Cover meadow, float texel)
    {
        Cover crop = (field.Crop, file.Season) switch
        {
            (Crop.Meadow, _) => meadow * 1.15f,
            (Crop.Ploughed, _) or (Crop.Rape, Season.Autumn) => Earth,
            (Crop.Stubble, _) or (Crop.Barley, Season.Autumn) => new(new(0.22f, 0.175f, 0.08f), Soil * 0.25f + _stalks * 0.75f),
            (Crop.Wheat, Season.Summer) => new(new(0.3f, 0.22f, 0.07f), _stalks),
            (Crop.Barley, Season.Summer) => new(new(0.27f, 0.235f, 0.1f), _stalks),
            (Crop.Wheat, _) or (Crop.Rape, Season.Summer) => new(new(0.058f, 0.095f, 0.034f), _stalks),
            (Crop.Barley, _) => new(new(0.125f, 0.15f, 0.052f), _stalks),
            _ => new(new(0.24f, 0.215f, 0.04f), _stalks)
        };

        // Rows, and the broader lanes that the sower walked.
        float rows = Sin(field.Across * Tau / 2.1f) * Noise.SmoothStep(1, 0.5f, texel), lanes = Noise.At(new Vector3(field.Across / 3.5f, 0, 0)) - 0.5f;
        return crop * ((0.85f + 0.3f * field.Shade) * (1 + (field.Crop == Crop.Meadow ? 0.03f : 0.15f) * rows + 0.24f * lanes));
    }

    /// <summary>Adds a road: two ruts, worn pale, with some green between them and a trodden verge beside.</summary>
    private static Cover WithRoad(Cover ground, float distance, float grain, float texel)
    {
        if (distance > 8)
            return ground;

        float fine = Noise.SmoothStep(1.5f, 0.5f, texel), rut = Noise.SmoothStep(0.75f, 0.2f, Abs(distance - 1.45f)) * fine;
        Cover road = Road * (0.62f + 0.5f * grain + 0.3f * rut);
        road = road.Under(Dry, fine * Noise.SmoothStep(0.7f, 0.1f, distance) * Noise.SmoothStep(0.4f, 0.65f, grain) * 0.8f);
        return ground.Under(Dry, 0.5f * Noise.SmoothStep(8, 4, distance)).Under(road, Noise.SmoothStep(3.9f, 3.2f, distance + (grain - 0.5f) * 2));
    }
}
