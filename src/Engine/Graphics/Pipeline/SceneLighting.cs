namespace Vantrel.Engine;

/// <summary>Finds out what lights the scene, and tells the shaders of a view.</summary>
internal sealed class SceneLighting(RenderPipeline pipeline)
{
    private const float SunDisc = 0.99996f;

    private readonly Atmosphere _usual = new();
    private readonly List<(float Weight, Light Light)> _lamps = [];

    /// <summary>The brightest directional light, or null at night.</summary>
    public Light? Sun { get; private set; }
    public Atmosphere Air => pipeline.Atmospheres.Count > 0 ? pipeline.Atmospheres[^1] : _usual;

    /// <summary>Once a frame.</summary>
    public void Gather()
    {
        Sun = null;
        foreach (Light light in pipeline.Lights)
        {
            if (light.Kind == LightKind.Directional && (Sun is null || light.Intensity > Sun.Intensity))
                Sun = light;
        }
    }

    public void Fill(ref ViewBlock block, in CameraView view)
    {
        block.SunDirection = new Vector4(Sun is null ? Vector3.UnitY : -Sun.Transform.Forward, SunDisc);
        block.SunColor = new Vector4(Sun?.LinearColor ?? Vector3.Zero, 0);

        Atmosphere air = Air;
        block.SkyTop = (Vector4)air.SkyTop.Linear * air.Brightness;
        block.SkyHorizon = (Vector4)air.SkyHorizon.Linear * air.Brightness;
        block.Ground = (Vector4)air.Ground.Linear * air.Brightness;
        block.Fog = new Vector4(air.FogDensity, air.FogFalloff, air.FogStart, air.FogLimit);
        block.Position.W = FillLamps(ref block.Lights, view);
    }

    /// <summary>The lamps that matter most to this viewer.</summary>
    private int FillLamps(ref ViewBlock.Lamps lamps, in CameraView view)
    {
        _lamps.Clear();
        foreach (Light light in pipeline.Lights)
        {
            if (light.Kind == LightKind.Directional)
                continue;

            float distance = Vector3.Distance(light.Transform.Position, view.Position);
            _lamps.Add((light.Intensity * light.Range / MathF.Max(1, distance), light));
        }

        if (_lamps.Count > ViewBlock.MostLamps)
            _lamps.Sort(static (a, b) => b.Weight.CompareTo(a.Weight));

        int count = Math.Min(_lamps.Count, ViewBlock.MostLamps);
        for (int i = 0; i < count; i++)
            lamps[i] = Describe(_lamps[i].Light, view.Position);
        return count;
    }

    private static ViewBlock.Lamp Describe(Light light, Vector3 viewer)
    {
        float half = light.Angle * 0.5f * Turn.ToRadians;
        bool isSpot = light.Kind == LightKind.Spot;
        return new ViewBlock.Lamp
        {
            Place = new Vector4(light.Transform.Position - viewer, light.Range),
            Color = new Vector4(light.LinearColor, isSpot ? MathF.Cos(half) : -2),
            Direction = new Vector4(light.Transform.Forward, MathF.Cos(half * light.Sharpness))
        };
    }
}
