/*
 * Fires real shells in a headless battle and compares where and how they strike with what the HUD
 * announced: chance of penetration, gun mark, range notches, lead ring and dial. `PlayerField`
 * supplies the player's tank and its parts, and the properties at the top are shortcuts into it.
 * Most tests place an enemy with `Target` or a `Wall`, turn the view with `AimAt` and then read
 * the HUD. `Pierces` and `PixelOfNextHit` fire and report the result through the gun's events. A
 * prediction has to be read before the shot, because recoil moves the camera.
 */
using System.Globalization;
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.Cameras;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The HUD's predictions about a shot must match its result.</summary>
public sealed class AimTests : IDisposable
{
    /// <summary>
    /// With 200 shells, one shell is half a percentage point of the measured share.
    /// </summary>
    private const int Shots = 200;

    /// <summary>Distance in metres at which <see cref="Target"/> puts the enemy.</summary>
    private const float TargetRange = 300;

    private readonly PlayerField _field = new();

    /// <summary>
    /// The tests read the tank's HUD from the start, so none begins before it is open.
    /// </summary>
    public AimTests() => Game.RunUntil(Game.IsOpen<TankUICtrl>, atMostSeconds: 5);

    private HeadlessGame Game => _field.Game;
    private TankFire Gun => _field.Parts.mainTankFire!;
    private Camera Eye => _field.Parts.mainCamera!;
    private GunElevationController Elevation => Eye.Object.Get<GunElevationController>()!;
    private TankUIPanel_UIViewResource View => Game.Screen<TankUICtrl>().GetView()!;

    /// <summary>The chance of penetration that the HUD shows; null while it shows none.</summary>
    private int? ShownChance => UIExtension.IsVisible(View.penetrateProb) ? int.Parse(View.penetrateProb.Text!, CultureInfo.InvariantCulture) : null;

    public void Dispose() => _field.EndWithoutErrors(Game);

    /// <summary>The target turns from side-on towards the gun until the HUD shows the chance of this case.</summary>
    [Theory]
    [InlineData("panther_g", 100, 100)]
    [InlineData("ru251", 20, 80)]
    [InlineData("tiger_e", 0, 0)]
    public void The_chance_shown_is_the_share_of_shells_that_pierce(string vehicle, int least, int most)
    {
        VehicleInitSystem target = Target(vehicle);
        RaiseGunForTarget();
        RigidBody hull = target.GetRigidbody()!;
        // A kinematic hull stays at the angle set below and is not pushed by the shells.
        hull.IsKinematic = true;
        // Raises the modules' hit points so far that the 200 shells cannot wear them out and
        // change the later results.
        target.referenceManager!.InternalModules.ForEach(static module => module.RefreshHitPoint(1_000_000));

        // Aim away from the plate's edges: a shell is wider than the line of sight, and would hit another plate there.
        HitBox side = target.vehicleComponents.HitBoxes.First(static plate => plate.Name.StartsWith("UpperRight", StringComparison.Ordinal));
        // Tries up to 40 angles, from 90 to 168 degrees. The plate moves with the hull, so the aim
        // is set again each time. While no chance is shown, the comparisons with null are false
        // and the search goes on.
        for (float yaw = 90; yaw < 170; yaw += 2)
        {
            hull.Rotation = Turn.Euler(0, yaw, 0);
            Game.Run(0.1f);
            AimAt(side.centerBounds.position);
            if (ShownChance >= least && ShownChance <= most)
                break;
        }

        int shown = Assert.NotNull(ShownChance);
        Assert.InRange(shown, least, most);

        // The tolerance is wide: with a chance of 50 %, luck alone causes at least 3.5 points of difference in one run of three.
        int pierced = Enumerable.Range(1, Shots).Count(shot => Pierces(target, shot));
        // With 50 % shown, for example, between 70 and 130 of the 200 shells may pierce.
        Assert.InRange(100f * pierced / Shots, shown - 15, shown + 15);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_chance_belongs_to_the_place_where_the_shell_lands(bool isInSight)
    {
        VehicleInitSystem target = Target("tiger_e");
        if (isInSight)
            Game.Press(Key.LeftShift);
        AimAt(target.GetPosition() + Vector3.UnitY * 0.6f);

        // The shell drops by 0.7 m, and lands in front of the tank.
        Assert.Null(ShownChance);
        // The aim stays the same. Only the raised gun carries the shell to the tank, so the chance
        // that now appears depends on the path of the shell and not on the line of sight.
        RaiseGunForTarget();
        Game.Run(1);
        Assert.NotNull(ShownChance);
    }

    [Fact]
    public void Where_hit_points_count_a_track_with_nothing_behind_it_offers_no_chance()
    {
        // Set before the enemy is spawned, so that it enters a battle already played by hit
        // points.
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem target = Target("panther_g");
        RaiseGunForTarget();
        AimAt(target.vehicleComponents.HitBoxes.First(static plate => plate.Name.StartsWith("LeftTrack", StringComparison.Ordinal)).centerBounds.position);
        // Zero and not null: the HUD does show a chance here, and it says that none exists.
        Assert.Equal(0, ShownChance);
    }

    /// <summary>The tank is tilted, and so is the picture in its sight. The aim is near the left and the right edge of the target.</summary>
    [Fact]
    public void From_a_tilted_tank_the_shell_still_drops_vertically()
    {
        VehicleInitSystem target = Target("tiger_e");
        // Made kinematic, or the tank would fall back from its tilt of 60 degrees.
        RigidBody hull = _field.Tank.GetRigidbody()!;
        (hull.IsKinematic, hull.Rotation) = (true, Turn.Euler(0, 0, 60));
        Game.Press(Key.LeftShift);
        foreach (float side in new[] { -1.6f, 1.6f })
        {
            AimAt(target.GetPosition() + new Vector3(side, 1.4f, 0));
            // A drop drawn along the tilted picture would shift sideways by sin 60°, about 0.87 of
            // its length, and miss the target at one of the two edges. The chance would then be
            // missing there.
            Assert.NotNull(ShownChance);
        }
    }

    [Fact]
    public void Smoke_hides_the_chance()
    {
        VehicleInitSystem target = Target("ru251");
        RaiseGunForTarget();
        Game.Run(1);
        // Shows that the chance was visible before, so that its absence below is due to the smoke.
        Assert.NotNull(ShownChance);
        target.vehicleComponents.baseVehiclePawn!.CreateSmoke();
        Game.RunUntil(target.IsInSmoke, atMostSeconds: 10);
        Game.Run(0.3f);
        Assert.Null(ShownChance);
    }

    [Theory]
    [InlineData(1280, 720, 1)]
    [InlineData(3440, 1440, 1)]
    [InlineData(1920, 1080, 1.5f)]
    public void The_mark_of_the_gun_lies_on_the_pixel_where_the_shell_strikes(int width, int height, float scale)
    {
        // Size and scale are set before the aim, so the HUD has time to arrange itself for them.
        Game.Host.Service<DisplayService>().Display.SetSize(new Int2(width, height));
        Game.Ui().PlayerScale = scale;
        Wall(distance: 60);
        _field.View.SetCameraDirection(new Vector3(0, 6, 60));
        Game.Run(3);

        // The player looks elsewhere: in the middle of the screen, a wrong scale would not show.
        _field.HoldMouse(MouseButton.Right);
        _field.MoveMouse(120, -40);
        Game.Run(2);
        Control mark = ((Panel)View.pixelMatch).Children.Single(static child => child.Classes.Contains("cross"));
        Vector2 marked = Game.MiddleOf(mark);
        Assert.True(Vector2.Distance(marked, new Vector2(width, height) / 2) > 50, $"the mark is still at {marked}");
        // `marked` was measured before this call fires, so both pixels belong to the picture
        // before the recoil.
        Assert.InRange(Vector2.Distance(marked, PixelOfNextHit()), 0, 3);
    }

    [Fact]
    public void In_the_sight_a_shell_strikes_at_the_notch_of_its_range()
    {
        const int Range = 800;
        Wall(Range);
        AimAt(new Vector3(0, 20, Range));
        Game.Press(Key.E);
        Game.Run(5);

        UserSightBallisticLayer marks = Game.Ui().Root.GetVisualDescendants().OfType<UserSightBallisticLayer>().Single();
        UserSightData.Ballistic scale = GameRoot.GlobalCoreConfig.builtInUserSightDataConfig.GetUserSightList()[0].ballistics[0];
        // The layer gives a height as a share of the picture, with 0.5 at the cross. On a picture
        // 1000 pixels high, 0.4 means a fall of 100 pixels.
        float fall = (0.5f - marks.GetDistanceSolve(0)[Array.FindIndex(scale.crosshairDistances, static notch => notch.range == Range)]) * Eye.PixelSize.Y;
        // Positions count upwards here, so a notch below the cross has the smaller Y.
        Vector2 notch = Game.MiddleOf(marks) - Vector2.UnitY * fall;
        Vector2 hit = PixelOfNextHit();
        Assert.True(Vector2.Distance(notch, hit) < fall / 4, $"the notch is at {notch}, {fall} below the cross, the hit at {hit}");

        // A range that the shell cannot reach because of the air has no mark.
        marks.SetParams(velocity: 100, gravity: 9.8f, fireAngle: 0, drag: 0.2f);
        // With drag proportional to speed, a shell gets no further than velocity / drag = 100 /
        // 0.2 = 500 metres. Notches from 500 on therefore have no finite height.
        Assert.Equal(scale.crosshairDistances.Select(static mark => mark.range < 500), marks.GetDistanceSolve(0).Select(float.IsFinite));

        // A shell that does not drop has no marks at all.
        marks.SetParams(velocity: 300, gravity: 0, fireAngle: 0, drag: 0);
        Assert.All(marks.GetDistanceSolve(0), static height => Assert.False(float.IsFinite(height)));
    }

    /// <param name="steps">Steps by which the player has raised the gun for the range.</param>
    /// <param name="speed">Speed of the enemy across the field.</param>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1.5f, 0)]
    [InlineData(1.5f, 8)]
    public void Who_aims_at_the_ring_ahead_of_a_marked_enemy_hits_it(float steps, float speed)
    {
        const float Range = 700, Aiming = 5;
        // Starts as far to the left as the enemy drives while the player aims. At speed 8 it
        // starts at x = -40 and is near x = 0 when the gun fires.
        VehicleInitSystem target = _field.Spawn("is3", new Vector3(-speed * Aiming, 0, Range));
        Game.RunUntil(() => !GodModeUtil.IsGodMode(target) && Gun.IsReloaded(), atMostSeconds: 20);
        // Extends the view beyond the 700 metres to the enemy.
        _field.Tank.CurPlayerStateParam.viewRange = 1000;
        AimAt(target.GetBotPoint()!.Position);
        Game.Press(Key.E);
        // Stands in for the player's input: the event carries the steps to the gun's elevation as
        // a change, not as an absolute angle.
        GunElevationChangeEvent range = RecyclableVtrEvent.Get<GunElevationChangeEvent>();
        range.Delta = steps;
        VtrEventManager.DispatchEvent(range);
        Game.Press(Key.X);

        Control ring = Game.Screen<VehicleBaseUICtrl>().GetView()!.lead;
        // Moving the view also moves the ring, so the aim is corrected in each frame until it
        // settles on the ring.
        Drive(Aiming, () =>
        {
            Ray line = Eye.ScreenRay(Game.MiddleOf(ring));
            _field.View.SetCameraDirection(line.Origin + line.Direction * Range);
        });
        Vector3? hit = null;
        // Keeps the first hit and ignores later ones.
        Gun.OnBulletApplyDamage.AddListener(info => hit ??= info.hitPoint);
        Gun.Fire();
        // The enemy must keep its speed while the shell is in flight, or the lead would be wrong.
        Drive(seconds: 2);
        // A hit on the ground before or behind the enemy would lie outside these 5 metres.
        Assert.InRange(Assert.NotNull(hit).Z, Range - 5, Range + 5);

        void Drive(float seconds, Action? inEachFrame = null)
        {
            const float Frame = 0.02f;
            for (float time = 0; time < seconds; time += Frame)
            {
                // Set again in each frame, so that friction and slopes cannot slow the enemy.
                target.GetRigidbody()!.Velocity = new Vector3(speed, 0, 0);
                inEachFrame?.Invoke();
                Game.Run(Frame);
            }
        }
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    public void A_dial_spreads_its_ranges_by_their_drop_and_turns_the_chosen_one_to_its_start(float drag)
    {
        UserSightData dial = GameRoot.GlobalCoreConfig.builtInUserSightDataConfig!.GetUserSightList().Single(static sight => sight.circleMode);
        int middle = Array.FindIndex(dial.ballistics[0].crosshairDistances, static mark => mark.range == 1000);
        var marks = new UserSightBallisticLayer();
        marks.Setup(dial, Scene.Create("Eye").Add<Camera>());

        marks.SetParams(800, 9.8f, fireAngle: 0, drag);
        // The layer refills this array at the next `SetParams`: the last check reads the new
        // angles from it without asking again.
        float[] degrees = marks.GetDistanceSolve(0);
        Assert.Equal(dial.radialAngle, degrees[0] - degrees[^1], tolerance: 0.1);
        // Drop grows faster than range, so the notch for 1000 metres lies within the first quarter
        // of the dial.
        Assert.InRange((degrees[0] - degrees[middle]) / dial.radialAngle, 0.1f, 0.251f);

        // Without drag the shell needs 1000 / 800 = 1.25 s and drops by about 7.7 m, an angle of
        // about 0.44 degrees. Given as the fire angle, it must turn this notch to the start of the
        // dial.
        float drop = BallisticSolver.XY(BallisticSolver.TimeAtDistance(1000, 800, drag), 9.8f, 800, drag).Y;
        marks.SetParams(800, 9.8f, -MathF.Atan2(drop, 1000) * Turn.ToDegrees, drag);
        Assert.Equal(dial.initialRadialAngle, degrees[middle], tolerance: 0.1);
    }

    [Fact]
    public void Triggers_that_were_held_on_leaving_the_tank_are_silent_on_the_return()
    {
        VehicleInitSystem other = _field.Spawn("tiger_e", new Vector3(30, 0, 0), TeamManager.Team.red);
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        int shots = 0;
        foreach (TankFire gun in _field.Parts.tankfireList)
            gun.OnFired.AddListener((_, _) => shots++);
        _field.HoldMouse(MouseButton.Left);
        Game.Hold(Key.Q);
        // Proves that the held triggers do fire, otherwise the silence checked at the end would
        // mean nothing.
        Assert.True(shots > 0);

        // Changes tanks while the triggers are still held. They are let go in the other tank, so
        // the first one does not see the release itself.
        other.vehicleComponents.battleVehiclePawn!.ToPlayer();
        Game.Run(0.5f);
        _field.LetGoMouse(MouseButton.Left);
        Game.LetGo(Key.Q);
        _field.Parts.battleVehiclePawn!.ToPlayer();
        shots = 0;
        // A trigger still taken as held would fire as soon as the gun is loaded, so the test waits
        // for that and one second more.
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        Game.Run(1);
        Assert.Equal(0, shots);
    }

    private static void Wall(float distance)
    {
        SceneObject wall = Scene.Create("Wall");
        wall.Layer = SceneLayers.BuildingLayer;
        // The box is 2 deep and lies around its centre, so the extra 1 puts its front face exactly
        // at `distance`.
        wall.Transform.Position = new Vector3(0, 0, distance + 1);
        wall.Add<BoxCollider>(static box => box.Size = new Vector3(200, 100, 2));
    }

    /// <summary>Spawns an enemy ahead, with the aim on the middle of its hull.</summary>
    private VehicleInitSystem Target(string vehicle)
    {
        VehicleInitSystem target = _field.Spawn(vehicle, new Vector3(0, 0, TargetRange));
        // A new vehicle is invulnerable for a while, and shots before the end of that time would
        // tell nothing.
        Game.RunUntil(() => !GodModeUtil.IsGodMode(target), atMostSeconds: 11);
        Game.Run(2);
        AimAt(target.GetBotPoint()!.Position);
        return target;
    }

    /// <summary>
    /// Raises the gun by the angle that makes up for the drop over `TargetRange`, so it suits only
    /// targets at that distance.
    /// </summary>
    private void RaiseGunForTarget() => Elevation.SetAngle(Elevation.GetDropAngle(TargetRange));

    /// <summary>
    /// Turns the view to a point in the world and gives the gun a second to follow.
    /// </summary>
    private void AimAt(Vector3 place)
    {
        _field.View.SetCameraDirection(place);
        Game.Run(1);
    }

    /// <summary>Fires a shell along the line of sight, and returns whether it pierces the target.</summary>
    private bool Pierces(VehicleInitSystem target, int shot)
    {
        // The two events tell different things: `Damaged` that the shell did harm, `Struck` that
        // it has reached its end.
        bool isOver = false, isPierced = false;
        void Damaged(int damage, Vector3 place) => isPierced = true;
        void Struck(BulletApplyDamageInfo hit) => isOver = true;
        Gun.OnDamaged.AddListener(Damaged);
        Gun.OnBulletApplyDamage.AddListener(Struck);

        BulletComponent shell = BulletManager.Instance.GetBullet(Gun.currentBullet!)!;
        (shell.Position, shell.Rotation, shell.UseGravity) = (_field.Eye.Position, _field.Eye.Rotation, false);
        // The shell starts at the eye and flies without gravity, so it meets the very spot whose
        // chance the HUD shows.
        shell.Initialize(BulletUIDUtil.EncodeUID(_field.Tank.GetIndex(), 0, shot, Gun.currentBulletId), Gun, Gun.currentBullet!, shell.Position);
        // A bounce also ends the wait, since such a shell may never report a strike. After two
        // seconds it counts as a miss.
        Game.RunUntil(() => isOver || shell.RicochetTimer > 0, atMostSeconds: 2);
        bool hasBounced = shell.RicochetTimer > 0;
        if (!isOver)
            shell.Explode();
        // Two more frames or so let late damage arrive while the listeners are still attached.
        Game.Run(0.04f);

        // Left in place, the listeners would pile up on the gun over the 200 shots.
        Gun.OnDamaged.RemoveListener(Damaged);
        Gun.OnBulletApplyDamage.RemoveListener(Struck);
        // Restores the plates, so that each shell meets the same armour as the first.
        foreach (HitBox plate in target.vehicleComponents.HitBoxes)
            plate.Repair(EModuleRepairType.Point);
        // Damage by a shell that bounced first does not count, as the chance is about the plate
        // aimed at.
        return isPierced && !hasBounced;
    }

    /// <summary>Fires, and returns the pixel of the hit in the frame before the recoil.</summary>
    private Vector2 PixelOfNextHit()
    {
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        Int2 size = Eye.PixelSize;
        // Keeps the camera's position, direction and projection as they are now. The shot moves
        // the real camera, and the hit would then be projected to another pixel.
        var view = new CameraView(Eye.Transform.Position, Eye.Transform.Rotation, Projection.Perspective(Eye.FieldOfView, (float)size.X / size.Y, Eye.Near), size);
        Vector3? hit = null;
        Gun.OnBulletApplyDamage.AddListener(info => hit = info.hitPoint);
        Gun.Fire();
        Game.RunUntil(() => hit is not null, atMostSeconds: 3);
        // `Project` gives shares of the picture, so 0.5 on a width of 1280 becomes pixel 640.
        return view.Project(hit!.Value).AsVector2() * new Vector2(size.X, size.Y);
    }
}
