namespace Vantrel.ContentBuilder;

/// <summary>What a piece of ground looks like.</summary>
/// <param name="Colour">In linear light.</param>
/// <param name="Layers">Shares of <see cref="GroundCover.Layers"/>.</param>
public readonly record struct Cover(Vector3 Colour, Vector4 Layers)
{
    public Cover Under(Cover other, float share) => new(Vector3.Lerp(Colour, other.Colour, share), Vector4.Lerp(Layers, other.Layers, share));

    public static Cover operator *(Cover cover, float brightness) => cover with { Colour = cover.Colour * brightness };
}

/// <summary>What grows or lies on the ground: meadows, fields, woods, rock, roads and river banks.</summary>
public sealed class GroundCover(LandUse land)
{
    // The four layers that the game lays over the colours nearby.
    public static readonly string[] Layers = ["grass", "soil", "crops", "rock"];
    private static readonly Vector4 Grass = Vector4.UnitX, Soil = Vector4.UnitY, Stalks = Vector4.UnitZ, Stone = Vector4.UnitW;

    public static readonly Cover Road = new(new(0.2f, 0.163f, 0.11f), Soil), Earth = new(new(0.098f, 0.072f, 0.046f), Soil);
    public static readonly Cover Lush = new(new(0.052f, 0.078f, 0.025f), Grass), Dry = new(new(0.128f, 0.128f, 0.052f), Grass);
    private static readonly Cover ForestFloor = new(new(0.062f, 0.066f, 0.028f), new(0.45f, 0.55f, 0, 0));
    private static readonly Cover Rock = new(new(0.19f, 0.16f, 0.115f), Stone), Gravel = new(new(0.17f, 0.145f, 0.1f), Soil);

    /// <param name="texel">Nothing finer than this many metres is painted; it would only glitter.</param>
    public Cover At(Vector2 place, float texel)
    {
        float grain = NoiseAt(place, 7, 3), height = land.Height(place);
        SampledLand heights = land.HeightsAt(place);
        float slope = heights.SlopeAt(place, Max(1.5f, texel));

        // Hollows and the river's meadows are lush, crests dry out.
        float crest = height - (land.Height(place + new Vector2(19, 8)) + land.Height(place + new Vector2(-16, 12)) + land.Height(place + new Vector2(-3, -20))) / 3;
        float dryness = NoiseAt(place, 55, 3) + 0.35f * grain + 0.12f * Math.Clamp(crest, -2, 2) - 0.2f * Noise.Step(70, 25, land.RiverDistance(place));
        Cover ground = Lush.Under(Dry, Noise.Step(0.3f, 1.15f, dryness));

        float wood = land.Wood(place);
        if (wood < 0.3f && land.FieldAt(place) is { } field)
            ground = ground.Under(Sown(field, ground, texel) * (0.86f + 0.28f * grain), Noise.Step(1, 1.6f + texel, field.ToEdge) * Noise.Step(0.3f, 0.1f, wood));
        ground = ground.Under(ForestFloor * (0.6f + 0.8f * grain), Noise.Step(0.35f, 0.9f, wood));

        // Turf tears open on steep banks, and below it lies rock.
        float torn = slope + (NoiseAt(place, 3.5f, 2) - 0.5f) * 0.55f;
        ground = ground.Under(Earth * 1.3f, 0.8f * Noise.Step(0.68f, 0.8f, torn)).Under(Rock, Noise.Step(0.85f, 0.95f, torn));

        float dry = height - Land.WaterLevel;
        ground = WithRoad(ground, land.RoadDistance(place), grain, texel);
        return ground.Under(Gravel * (0.55f + 0.55f * Noise.Step(-0.1f, 0.35f, dry)), Noise.Step(0.75f, 0.35f, dry + (grain - 0.5f) * 1.4f) * Noise.Step(45, 35, land.RiverDistance(place)));
    }

    private static float NoiseAt(Vector2 place, float size, int layers) => Noise.Layers(new Vector3(place.X / size, size, place.Y / size), layers);

    private static Cover Sown(Field field, Cover meadow, float texel)
    {
        Cover crop = field.Crop switch
        {
            Crop.Wheat => new(new(0.058f, 0.095f, 0.034f), Stalks),
            Crop.Barley => new(new(0.125f, 0.15f, 0.052f), Stalks),
            Crop.Rape => new(new(0.24f, 0.215f, 0.04f), Stalks),
            Crop.Stubble => new(new(0.22f, 0.175f, 0.08f), new(0, 0.25f, 0.75f, 0)),
            Crop.Ploughed => Earth,
            _ => meadow * 1.15f
        };

        // Rows, and the broader lanes that the sower walked.
        float rows = Sin(field.Across * Tau / 2.1f) * Noise.Step(1, 0.5f, texel), lanes = Noise.At(new Vector3(field.Across / 3.5f, 0, 0)) - 0.5f;
        return crop * ((0.85f + 0.3f * field.Shade) * (1 + (field.Crop == Crop.Meadow ? 0.03f : 0.15f) * rows + 0.24f * lanes));
    }

    /// <summary>Two ruts, worn pale, with some green between them and a trodden verge beside.</summary>
    private static Cover WithRoad(Cover ground, float distance, float grain, float texel)
    {
        if (distance > 8)
            return ground;

        float fine = Noise.Step(1.5f, 0.5f, texel), rut = Noise.Step(0.75f, 0.2f, Abs(distance - 1.45f)) * fine;
        Cover road = Road * (0.62f + 0.5f * grain + 0.3f * rut);
        road = road.Under(Dry, fine * Noise.Step(0.7f, 0.1f, distance) * Noise.Step(0.4f, 0.65f, grain) * 0.8f);
        return ground.Under(Dry, 0.5f * Noise.Step(8, 4, distance)).Under(road, Noise.Step(3.9f, 3.2f, distance + (grain - 0.5f) * 2));
    }
}
