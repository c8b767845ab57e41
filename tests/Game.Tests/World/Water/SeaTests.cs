using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>The open sea over the flat field, through the interfaces that the rest of the game uses.</summary>
public sealed class SeaTests : IDisposable
{
    private const float Level = 20;

    private readonly TestField _field = new();

    // Wait until the game has started: at the end of the start it applies the settings, which would override the quality tier of a test.
    public SeaTests() => Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);

    private static WaterSystem Water => WaterSystem.Instance;
    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Waves_come_with_the_anchor_move_at_the_lowest_tier_and_go_without_a_trace()
    {
        var told = new List<bool>();
        VtrEventManager.AddListener<WaterReadyEvent>(Listen);
        Fill();
        Assert.True(Water.Tier.lite);
        float[] heights = [.. Enumerable.Range(0, 40).Select(_ =>
        {
            Game.Run(0.1f);
            return Water.SampleWaterHeight(Water.StateSource!.State.cameraPosition) - Level;
        })];
        Assert.InRange(heights.Max() - heights.Min(), 0.08f, 1.5f);
        Assert.Equal(Level, Water.SampleWaterHeight(new Vector3(9000, 0, 0)));

        OceanManager.Instance.Clear();
        Game.Run(0.1f);
        VtrEventManager.RemoveListener<WaterReadyEvent>(Listen);
        Assert.Equal([true, false], told);
        Assert.False(Water.TrySampleWater(default, out WaterSample flat));
        Assert.Equal(Level, flat.height);
        Assert.All(["OrvelWaterSurface", "OrvelWaterUnderwaterVfx", "OceanCollider"], name => Assert.Null(Scene.Find(name)));
        Assert.Empty(Game.Errors);

        void Listen(WaterReadyEvent ready) => told.Add(ready.activated);
    }

    /// <summary>The sea has a quality setting of its own, but its clarity also depends on the graphics level.</summary>
    [Fact]
    public void Each_graphics_level_makes_the_sea_as_clear_as_it_allows()
    {
        (BaseGraphicSetting basics, RPNGraphicSetting picture) = (CommonDataManager.Instance.GetBaseGraphic(), CommonDataManager.Instance.GetRPNGraphic());
        basics.oceanQuality_v3 = EOceanOption.high;
        foreach (EGraphicLevel level in (EGraphicLevel[])[EGraphicLevel.low, EGraphicLevel.ultra, EGraphicLevel.low])
        {
            basics.graphicLevel = level;
            basics.ApplyGraphic();
            picture.ApplyGraphic(level);
            Assert.Equal(level == EGraphicLevel.ultra, Water.Tier.refraction);
        }
    }

    [Theory, InlineData(0), InlineData(1), InlineData(2), InlineData(3)]
    public void A_sea_that_is_cleared_while_it_loads_never_comes_and_does_not_hinder_the_next(int frames)
    {
        OceanManager.Instance.AsyncInitialize(Vector3.Zero, Quaternion.Identity, reuseSceneObject: false);
        Game.Run(frames * 0.02f);
        OceanManager.Instance.Clear();
        Game.Run(1);
        Assert.False(WaterSystem.IsReady);
        Assert.Null(Scene.Find("WaterRig"));

        Fill();
        Assert.Equal(Level, Water.SeaLevel);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Without_its_catalogue_the_sea_says_so_once_keeps_its_level_and_comes_at_the_next_try()
    {
        SimpleResourceManager resources = SimpleResourceManager.Instance;
        SimpleResourceManager.Instance = new SimpleResourceManager(new BundleLoadScheduler(new PackageRegistry()));
        OceanManager.Instance.AsyncInitialize(new Vector3(0, Level, 0), Quaternion.Identity, reuseSceneObject: true);
        Scene.Create("rig").Add<WaterRigBootstrap>();
        Task first = Water.ActivateAsync();
        SimpleResourceManager.Instance = resources;

        Assert.True(first.IsCompletedSuccessfully);
        Assert.Contains("Water catalog load failed: watercatalog.asset (", Assert.Single(Game.Errors));
        Assert.Equal((false, Level), (WaterSystem.IsReady, Water.SampleWaterHeight(default)));
        _ = Water.ActivateAsync();
        Game.RunUntil(() => WaterSystem.IsReady, atMostSeconds: 10);
    }

    [Fact]
    public void A_wind_that_turns_far_enough_fades_new_waves_in_without_a_jump()
    {
        Fill();
        var state = (WaterStateComponent)Water.StateSource!;
        Blow(degrees: 11);
        Assert.False(state.IsCrossfading);

        float before = state.State.cameraSurfaceHeight;
        Blow(degrees: 13);
        Assert.Equal((true, 8), (state.IsCrossfading, state.VisibleWaveCount));
        Assert.Equal(before, state.State.cameraSurfaceHeight, 0.02f);
        Game.Run(2);
        Assert.Equal((false, 4), (state.IsCrossfading, state.VisibleWaveCount));

        void Blow(float degrees)
        {
            Water.OverrideWind(Vector2.Transform(new Vector2(0.8f, 0.6f), Matrix3x2.CreateRotation(degrees * Turn.ToRadians)), 6);
            Game.Run(0.02f);
        }
    }

    [Theory, InlineData(EWaterInteraction.None, 0, 0), InlineData(EWaterInteraction.Stamp, 64, 0), InlineData(EWaterInteraction.Sim, 64, 64)]
    public void Splashes_are_limited_in_number_and_pass(EWaterInteraction mode, int rings, int spheres)
    {
        Fill();
        Water.OverrideInteraction(mode);
        for (int i = 0; i < 100; i++)
            OceanManager.Instance.CreateInteractWave(default, new WaveInteractParameter(radius: 3, weight: 30));
        Game.Run(0.1f);
        WaterInteractionComponent interaction = Water.Interaction!;
        Assert.Equal((rings, spheres), (interaction.Rings.Count, interaction.Spheres.Count));
        Assert.All(interaction.Spheres, sphere => Assert.Equal(-5, sphere.velocity.Y, 0.01f));
        Game.Run(2);
        Assert.Equal(0, interaction.Rings.Count + interaction.Spheres.Count + interaction.Foams.Count);
    }

    [Fact]
    public void The_console_can_change_the_tier_until_the_settings_do()
    {
        Fill();
        Water.Catalog!.tuning.simCascades = 9;
        GameLog.ExecuteCommand("WaterTess true");
        Water.OverrideInteraction(EWaterInteraction.Sim);
        Game.Run(0.1f);
        Assert.Equal((true, 4), (Water.Tier.tessellation, Water.Interaction!.Cascades));

        BaseGraphicSetting setting = CommonDataManager.Instance.GetBaseGraphic();
        setting.oceanQuality_v3 = EOceanOption.middle;
        setting.ApplyGraphic();
        Assert.Equal((false, 6, true), (Water.Tier.tessellation, Water.StateSource!.Layout.ringCount, SceneDepth.Readers.HasFlag(ESceneDepthReader.WaterSurface)));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_hull_pushes_a_row_of_spheres_and_leaves_foam_only_near_the_camera()
    {
        Fill();
        Water.OverrideInteraction(EWaterInteraction.Sim);
        Vector3 start = Water.StateSource!.State.cameraPosition with { Y = Level };
        SteadyHull hull = SteadyHull.Launch(start, length: 60, beam: 10);
        Game.Run(1);
        Assert.Equal([24, 16, 6, -4, -14, -24], Water.Interaction!.Spheres.Select(sphere => MathF.Round(hull.Transform.ToLocal(sphere.position).Z)));
        Assert.All(Water.Interaction.Spheres, sphere => Assert.Equal(SteadyHull.Speed, sphere.velocity.Length(), 0.5f));
        Assert.True(Water.FxWanted);
        Assert.True(Scene.Find("BowLeft")!.Get<ParticleSystem>()!.Count > 10);

        hull.Transform.Position += new Vector3(600, 0, 0);
        Game.Run(2);
        Assert.Equal(0, Water.Interaction.Spheres.Count + Scene.Find("BowLeft")!.Get<ParticleSystem>()!.Count);
        Assert.True(Water.FxWanted, "the foam that lies there is still drawn");
        Game.Run(24);
        Assert.False(Water.FxWanted);
        Assert.Empty(Game.Errors);
    }

    private void Fill()
    {
        Scene.Create("sea").Add<DefaultOceanComponent>().Transform.Position = new Vector3(0, Level, 0);
        Game.RunUntil(() => WaterSystem.IsReady, atMostSeconds: 10);
        Game.Run(0.04f);
    }
}

/// <summary>Imitates a ship for tests of its wake: an object that moves north at a constant speed.</summary>
public sealed class SteadyHull : SceneComponent, IShipMotionSource
{
    public const float Speed = 12;

    public bool Afloat => true;
    public float Knots => Speed * 1.944f;
    public float MaxKnots => 30;
    public float RpmRatio => 1;

    public static SteadyHull Launch(Vector3 place, float length, float beam)
    {
        SteadyHull hull = Scene.Create("hull").Add<SteadyHull>();
        hull.Transform.Position = place;
        GameEntity entity = GameWorldRunner.World!.CreateEntity(hull.Transform);
        entity.Add<ShipWaterVfxComponent, ShipWaterVfxComponentConfig>(new(hull, null, length, beam));
        entity.Activate();
        return hull;
    }

    protected override void OnFrame(float dt) => Transform.Position += Vector3.UnitZ * (Speed * dt);
}
