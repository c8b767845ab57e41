/*
 * Checks what lets players examine armour and hits: simulated shots, fragment streaks, the shot
 * log, the protection map, shell holes, hit dots and the import of parts by name. The tests that
 * need vehicles get them from _field and mostly take a real shell through ShellOf; the others
 * build small scene objects or data by hand. Where physics or timers are involved, the game must
 * run for a moment between setting up and checking.
 */
using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>The inspection of armour, modules and hits.</summary>
public sealed class InspectionTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>
    /// Takes the first penetrating shell in the vehicle's data and throws if there is none.
    /// </summary>
    private static PenetrateBullet ShellOf(VehicleInitSystem tank) => tank.vehicleTextData!.TFParameter.bulletData.OfType<PenetrateBullet>().First();

    [Fact]
    public void A_simulated_shell_reports_its_fragments_which_make_the_same_streaks_each_time()
    {
        VehicleInitSystem tank = _field.Bot("panther_g", Vector3.Zero);
        var weapon = new SimulateFireState();
        weapon.Init(default);
        tank.Entity!.Add(weapon);
        InternalModuleDamageInfo? shot = null;
        // Keeps a copy, because the report is read long after the callback has returned.
        weapon.OnDamagedInternalModule.AddListener(info => shot = info.Clone());

        weapon.SimulateFire(new Ray(new Vector3(8, 1.5f, 0.5f), -Vector3.UnitX), ShellOf(tank), distance: 100);
        _field.Game.RunUntil(() => shot is not null, atMostSeconds: 1);
        weapon.DisposeSimulate();
        // The second call is deliberate: disposing twice must do no harm.
        weapon.DisposeSimulate();

        FragmentBurstData burst = FragmentBurstData.CaptureFrom(shot!, 2000, 1.25f);
        Assert.All(burst.segments, static way => Assert.InRange(way.delay, 0, 2.5f));
        using Mesh first = FragmentMeshBuilder.Build(burst, 4)!, second = FragmentMeshBuilder.Build(FragmentBurstData.CaptureFrom(shot!, 2000, 1.25f), 4)!;
        // Both meshes come from separate captures of one shot, so equal normals mean that any
        // scatter in the streaks has to follow from the shot itself.
        Assert.Equal(first.Normals, second.Normals);
    }

    [Theory]
    [InlineData(EDamageMode.ModuleBased, 4)]
    [InlineData(EDamageMode.HealthBased, 1)]
    public void The_shot_log_tells_every_stage_in_words(EDamageMode rules, int stages)
    {
        GameDataManager.DamageMode = rules;
        VehicleInitSystem shooter = _field.Bot("t34_85", new Vector3(100, 0, 100), TeamManager.Team.red);
        _field.Bot("panther_g", Vector3.Zero);
        var lines = new List<(string Stage, string Text)>();
        BulletManager.RegisterBulletLogHandler((_, stage, text) => lines.Add((stage, text)), null);
        // The shell starts at this point and not at the shooter, who stands out of the way and
        // just counts as its owner.
        _field.Await(_field.Launch(shooter, ShellOf(shooter), new Vector3(20, 1.5f, 0.5f), -Vector3.UnitX));
        // The handler was registered on the type and not on an instance, so it has to be taken off
        // again.
        BulletManager.UnregisterBulletLogHandler();

        Assert.InRange(lines.DistinctBy(static line => line.Stage).Count(), stages, 5);
        // A space in the text is a simple sign of a sentence instead of a bare key.
        Assert.All(lines, static line => Assert.Contains(' ', line.Text));
    }

    /// <summary>
    /// Each way takes two quads, so 300 give 600. 800 would need 1600 but stop at the limit of 768,
    /// and with no ways there is no mesh at all, which counts as 0.
    /// </summary>
    [Theory]
    [InlineData(300, 600)]
    [InlineData(800, 768)]
    [InlineData(0, 0)]
    public void Real_streaks_come_before_made_up_ones(int ways, int quads)
    {
        var burst = new FragmentBurstData();
        burst.segments.AddRange(Enumerable.Repeat(new FragmentBurstData.Segment(Vector3.Zero, Vector3.One, 0, 1, EShellPointType.Kinetic, 1), ways));
        using Mesh? mesh = FragmentMeshBuilder.Build(burst, 8);
        Assert.Equal(quads * 4, mesh?.Positions.Length ?? 0);
    }

    [Fact]
    public void The_map_shows_a_Panther_s_side_weak_and_its_front_strong()
    {
        VehicleInitSystem panther = _field.Bot("panther_g", Vector3.Zero), shooter = _field.Bot("t34_85", new Vector3(100, 0, 100));
        Camera camera = Scene.Create("eye").Add<Camera>();
        using var sampler = new ProtectionMapSampler();

        // The side is sampled first and the front second. The checks below rely on this order,
        // since they look at the latest capture.
        Assert.True(MeanFrom(new Vector3(12, 1.5f, 0)) > 2 * MeanFrom(new Vector3(0, 1.5f, 12)));
        Assert.Equal(2, sampler.MapVersion);
        Vector4 middle = Vector4.Transform(new Vector4(0, 1.5f, 0, 1), sampler.CaptureViewProjection);
        // From 12 units in front, the point looked at falls in the centre of the picture, and its
        // W is the distance, 12.
        Assert.Equal((0, 0, 12), (MathF.Round(middle.X, 2), MathF.Round(middle.Y, 2), MathF.Round(middle.W, 2)));

        // The camera still stands in front of the tank and now looks away from it, so there is
        // nothing to sample and Begin must refuse.
        camera.Transform.Rotation = Quaternion.Identity;
        Assert.False(sampler.Begin(camera, panther.vehicleComponents.HitBoxes, ShellOf(shooter), 500));

        double MeanFrom(Vector3 place)
        {
            camera.Transform.SetPose(place, Turn.Look(-place with { Y = 0 }));
            Assert.True(sampler.Begin(camera, panther.vehicleComponents.HitBoxes, ShellOf(shooter), 500));
            // Sampling is spread over many ticks, and the texture is read only once the state has
            // moved on.
            while (sampler.State == ProtectionMapSampler.EState.Sampling)
                sampler.Tick();
            return sampler.MapTexture!.Levels[0].Average(static chance => chance);
        }
    }

    [Fact]
    public void A_hole_lies_flat_on_the_plate_and_turns_with_the_model()
    {
        SceneObject model = Scene.Create("model");
        model.Layer = SceneLayers.HitBoxLayer;
        model.Transform.Position = new Vector3(0, 50, 0);
        model.Add<BoxCollider>(static box => box.Size = new Vector3(2));
        _field.Game.Run(0.1f);

        ShellHole hole = Scene.Create("hole").Add<ShellHole>();
        (hole.root, hole.hitPoint, hole.hitDir) = (model.Transform, Vector3.UnitZ, Vector3.Normalize(new Vector3(1, 0, -1)));
        // Needs root, hitPoint and hitDir to be set already. The shell comes in at 45 degrees, so
        // a normal taken from its direction instead of the plate would fail the last check.
        hole.hitNormal = ShellHole.NormalOfPlate(hole.GetWorldHitPoint(), hole.hitDir);
        hole.RegisterComponent(strength: 1);
        // hitPoint is local to the model: a quarter turn about Y carries the face at +Z round to
        // +X, and the hole must follow to (1, 50, 0).
        model.Transform.Rotation = Turn.Euler(0, 90, 0);
        _field.Game.Run(0.1f);
        Assert.InRange(Vector3.Distance(hole.Transform.Position, new Vector3(1, 50, 0)), 0, 0.01f);
        Assert.InRange(hole.Transform.Forward.X, 0.99f, 1.01f);
    }

    [Theory]
    [InlineData(10, 1)]
    [InlineData(-10, 0)]
    public void A_dot_shows_only_before_the_camera_and_goes_back_when_its_time_is_up(float ahead, double opacity)
    {
        Control screen = new UiMarkup("avares://Game.Tests/UiSample.axaml").Build();
        TemplateSlot prototype = screen.Part<TemplateSlot>("#obj_Row");
        using var pool = new UIPoolComponent(prototype);
        SceneObject eye = Scene.Create("eye");
        new ShellDot
        {
            certainFrame = eye.Add<CertainFrameCameraRTComponent>(),
            worldCamera = eye.Add<Camera>(),
            pool = pool,
            root = eye.Transform,
            localPosition = Vector3.UnitZ * ahead
        }.RegisterComponent();

        // A dot behind the camera still occupies a place in the pool; it is merely transparent.
        // The pool's newest copy is the last child of the prototype's panel.
        Assert.Equal((1, opacity), (pool.GetActiveCount(), ((Panel)prototype.Parent!).Children[^1].Opacity));
        _field.Game.Run(1.2f);
        Assert.Equal(0, pool.GetActiveCount());
    }

    [Fact]
    public void A_roller_that_was_given_a_plate_is_hit()
    {
        VehicleInitSystem tank = _field.Bot("is3", Vector3.Zero);
        Transform roller = tank.referenceManager!.RightUpperWheels[0];
        HitBox plate = tank.CreateTrackWheelHitBox(roller);
        _field.Game.Run(0.1f);

        var hits = new RayHit[32];
        // The ray starts 3 units outside the roller and ends at its centre. Triggers are included,
        // and only the first count entries of the array are filled.
        int count = Physics.RaycastAll(roller.Position + Vector3.UnitX * 3, -Vector3.UnitX, hits, 3, new QueryParameters { LayerMask = RayUtil.ArmourMask, Triggers = TriggerMode.Hit });
        Assert.Contains(hits[..count], hit => hit.Collider!.Object.Get<HitBox>() == plate);
    }

    [Fact]
    public void Names_tell_what_imported_parts_are()
    {
        InternalModule crew = VehicleHitBoxImportUtil.SetupInternalModule(Scene.Create("part"));
        // The name is read in order: kind, hit points, armour, then any roles. Roles that are not
        // named, such as the driver, stay false.
        VehicleHitBoxImportUtil.SetInternalModuleViaName("Crew_80_5_Gunner_Reloader", crew);
        Assert.True(crew is { moduleType: EInternalModuleType.Crew, HitPoint: 80, internalArmor: 5, isGunner: true, isReloader: true, isDriver: false });
        Assert.True(crew.CanConnectToGun() && crew.CanConnectToTurret());

        HitBox plate = VehicleHitBoxImportUtil.SetupHitBox(Scene.Create("part"));
        VehicleHitBoxImportUtil.SetHitBoxViaName("Skirt_8_ReactInter", plate);
        Assert.True(plate is { Armor: 8, hitBoxType: HitBox.EHitBoxType.IntermittentArmor });

        // Names of copies, as modelling programs write them.
        VehicleHitBoxImportUtil.SetHitBoxViaName("Side_20.001", plate);
        VehicleHitBoxImportUtil.SetInternalModuleViaName("Crew_90.002", crew);
        // The ending after the dot is not part of the number. "Crew_90.002" names no armour, so
        // the 5 from the earlier name remains.
        Assert.Equal((20, 90, 5), (plate.Armor, crew.HitPoint, crew.internalArmor));
    }
}
