namespace Vantrel.Engine;

/// <summary>Collects the scene's lights and atmosphere, and writes them into a view's uniform block.</summary>
internal sealed class SceneLighting(RenderPipeline pipeline)
{
    private const float SunDisc = 0.99996f;

    /// <summary>Contacts below this fraction of the frame's height are left out.</summary>
    private const float MinContactSize = 0.03f;

    /// <summary>Distance from a thing that its contact shade never reaches, in metres.</summary>
    private const float ContactReach = 3;

    private static readonly ShaderProperty Reflection = ShaderProperty.Id("_SkyReflection");

    private readonly Atmosphere _usual = new();
    private readonly List<(float Weight, Light Light)> _lamps = [];
    private readonly List<(float Size, ViewBlock.Contact Contact)> _contacts = [];

    /// <summary>The directional light with the highest intensity; null if there is none.</summary>
    public Light? Sun { get; private set; }
    public Atmosphere Air => pipeline.Atmospheres.Count > 0 ? pipeline.Atmospheres[^1] : _usual;

    /// <summary>Material of the sky. The default sky replaces one that is missing or does not compile.</summary>
    public Material Sky => Air.Sky is { } sky && pipeline.Device.Compiles(sky) ? sky : field ??= new Material(Shaders.Get("sky"));

    /// <summary>Finds the sun, and passes the sky's reflection to the shaders.</summary>
    public void Gather()
    {
        Sun = null;
        foreach (Light light in pipeline.Lights)
        {
            if (light.Kind == LightKind.Directional && (Sun is null || light.Intensity > Sun.Intensity))
                Sun = light;
        }

        ShaderGlobals.SetTexture(Reflection, Air.Reflection);
    }

    public void Fill(ref ViewBlock block, in CameraView view)
    {
        block.SunDirection = new Vector4(Sun is null ? Vector3.UnitY : -Sun.Transform.Forward, SunDisc);
        block.SunColor = new Vector4(Sun?.LinearColor ?? Vector3.Zero, 1 - Math.Clamp(Sun?.ShadowStrength ?? 1, 0, 1));

        Atmosphere air = Air;
        FillSky(ref block, air);
        block.Fog = new Vector4(air is { HasFog: true, IsFogMuted: false } ? air.FogDensity : 0, air.FogFalloff, air.FogStart, air.FogLimit);
        block.FogColor = new Vector4(air.FogColor, air.FogMode switch { FogMode.ExponentialSquared => 1, FogMode.Exponential => 2, _ => 0 });
        block.Position.W = FillLamps(ref block.Lights, view);
        FillContacts(ref block.GroundContacts, view);
    }

    private void FillSky(ref ViewBlock block, Atmosphere air)
    {
        Vector3 sun = block.SunColor.AsVector3(), toSun = block.SunDirection.AsVector3();
        Vector3 top = LightOf(air.SkyTop), horizon = LightOf(air.SkyHorizon);
        SkyGradient sky = air.Gradient ?? new SkyGradient(top, Vector3.Lerp(horizon, top, 0.5f), 0.25f, horizon, horizon, sun * 0.05f, 8);
        block.SkySun = new Vector4(sky.Sun ?? toSun, air.Reflection is { IsGone: false } mirror ? mirror.Info.MipCount : 0);
        block.SkyTop = new Vector4(sky.Zenith, 0);
        block.SkyMiddle = new Vector4(sky.Middle, sky.MiddleHeight);
        block.SkyHorizon = new Vector4(sky.Horizon, air.CloudShadows);
        block.SkySunward = new Vector4(sky.Sunward, 0);
        block.SkySide = SideOf(block.SkySun.AsVector3());
        block.SkyHalo = new Vector4(sky.Halo, sky.HaloPower);

        Vector3 ground = LightOf(air.Ground) * (new Vector3(0.25f) + 0.12f * sun * MathF.Max(toSun.Y, 0));
        (air.Ambient ?? LightProbe.Between(ground, Vector3.Lerp(horizon, top, 0.55f))).CopyTo(block.Ambient);
        FillShade(ref block.Shade, block.Ambient);

        Vector3 LightOf(Color color) => ((Vector4)color.Linear).AsVector3() * air.Brightness;
    }

    /// <summary>Strength of the sunward colour along the horizon: factors of x and z, and a constant. All are 0 under a high sun.</summary>
    private static Vector4 SideOf(Vector3 sun)
    {
        float fraction = Math.Clamp(1 - sun.Y / 0.4f, 0, 1) / 2;
        return new Vector4(sun.X, sun.Z, 0, 0) * (fraction / MathF.Sqrt(sun.X * sun.X + sun.Z * sun.Z + 0.0001f)) + new Vector4(0, 0, fraction, 0);
    }

    /// <summary>
    /// Ambient light as eyes see it in the shade: they adapt to most of the sky's blue, and sunlit walls and ground nearby send light from
    /// every side.
    /// </summary>
    private static void FillShade(ref ViewBlock.AmbientLight shade, in ViewBlock.AmbientLight ambient)
    {
        for (int i = 0; i < ViewBlock.AmbientFactors; i++)
            shade[i] = Vector4.Lerp(ambient[i], new Vector4(Vector4.Dot(ambient[i], new Vector4(0.2126f, 0.7152f, 0.0722f, 0))), 0.55f);

        // Ambient light from below.
        shade[0] += 0.35f * Vector4.Max(Vector4.Zero, ambient[0] - ambient[2] + ambient[5]);
    }

    /// <summary>Fills in the lamps that matter most to this viewer, and returns their number.</summary>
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

        if (_lamps.Count > ViewBlock.MaxLamps)
            _lamps.Sort(static (a, b) => b.Weight.CompareTo(a.Weight));

        int count = Math.Min(_lamps.Count, ViewBlock.MaxLamps);
        for (int i = 0; i < count; i++)
            lamps[i] = Describe(_lamps[i].Light, view.Position);
        return count;
    }

    /// <summary>Fills in the contacts that are largest in the frame.</summary>
    private void FillContacts(ref ViewBlock.Contacts contacts, in CameraView view)
    {
        _contacts.Clear();
        var frustum = new Frustum(view.Matrix);
        foreach (GroundContact contact in pipeline.Contacts)
        {
            Vector3 right = contact.Transform.Right, forward = contact.Transform.Forward;
            Vector3 position = contact.Transform.Position + right * contact.Center.X + forward * contact.Center.Y - view.Position;
            float size = contact.Size.Y * view.Magnification / MathF.Max(1, position.Length());
            if (size > MinContactSize && frustum.Intersects(position, contact.Size.Y))
            {
                float reach = (contact.Size.X + contact.Size.Y) / 2 + ContactReach;
                _contacts.Add((size, new ViewBlock.Contact
                {
                    Place = new(position, contact.Clearance),
                    Right = new(right, contact.Size.X / 2),
                    Forward = new(forward, contact.Size.Y / 2),
                    Reach = new(position, reach * reach)
                }));
            }
        }

        if (_contacts.Count > ViewBlock.MaxContacts)
            _contacts.Sort(static (a, b) => b.Size.CompareTo(a.Size));

        for (int i = 0; i < ViewBlock.MaxContacts; i++)
            contacts[i] = i < _contacts.Count ? _contacts[i].Contact : default;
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
