using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>A drone of four rotors with a cannon under its belly. It climbs and flies ahead.</summary>
public static class DroneModel
{
    private const float Arm = 1.05f;
    private const string Turret = "@drone/turret", Gun = Turret + "/gun";

    private static readonly Vector3[] Rotors = [new(Arm, 0.22f, Arm), new(-Arm, 0.22f, Arm), new(Arm, 0.22f, -Arm), new(-Arm, 0.22f, -Arm)];

    /// <summary>Flight path of about 470 metres, relative to the vehicle.</summary>
    private static readonly Vector3[] Path =
    [
        new(0, 3, 0), new(0, 10, 8), new(0, 30, 40), new(10, 48, 95), new(45, 55, 150), new(25, 55, 210), new(-35, 55, 215), new(-55, 55, 160),
        new(-15, 55, 120), new(25, 55, 140)
    ];

    public static SceneNode Make(BundleBuilder bundle)
    {
        JsonObject paint = SkillModelJob.Material(bundle, "paint", "lit", new Color(0.47f, 0.5f, 0.52f), ("_Smoothness", 0.45f));
        JsonObject dark = SkillModelJob.Material(bundle, "dark", "lit", new Color(0.13f, 0.13f, 0.14f), ("_Smoothness", 0.5f));
        var root = new SceneNode("Drone");

        SceneNode drone = SkillModelJob.Shown(root.Add("drone"), Frame(), paint, bundle);
        foreach ((int i, Vector3 hub) in Rotors.Index())
        {
            // The turns are 0, 50, 100 and 150 degrees. As a cross of blades looks the same after
            // 90, they appear as 0, 50, 10 and 60, so no two rotors look aligned.
            SceneNode rotor = drone.Add(new SceneNode($"rotor {i}") { Position = hub, Turn = new Vector3(0, 50 * i, 0) });
            // A blade reaches 1.14 / 2 = 0.57 from the hub, which keeps it clear of the ring in
            // Frame, whose inner radius is at least 0.6.
            SkillModelJob.Shown(rotor, new PlainModel().Box(Vector3.Zero, new Vector3(1.14f, 0.015f, 0.1f)).Box(Vector3.Zero, new Vector3(0.1f, 0.015f, 1.14f)), dark, bundle);
        }

        drone.With(nameof(UAVPropellerMonoComponent), new JsonObject
        {
            ["propellers"] = new JsonArray([.. Rotors.Select(static (_, i) => (JsonNode)$"@drone/rotor {i}")]),
            ["rotateSpeed"] = 2300
        });

        SceneNode turret = SkillModelJob.Shown(drone.Add("turret", new Vector3(0, -0.38f, 0.25f)), new PlainModel().Ball(Vector3.Zero, new Vector3(0.24f)), dark, bundle);
        // The outline runs from rear to front, as Revolve needs, and its last point closes the
        // front at radius 0. The open rear end lies inside the turret ball. The muzzle node sits
        // at the same 1.15.
        SceneNode gun = SkillModelJob.Shown(turret.Add("gun"), new PlainModel().Revolve([(0, 0.07f), (0.4f, 0.06f), (0.4f, 0.03f), (1.15f, 0.025f), (1.15f, 0)]), dark, bundle);
        gun.Add("muzzle", new Vector3(0, 0, 1.15f));
        gun.Add("sight", new Vector3(0, -0.3f, 0.3f));

        // Sight and muzzle are children of the gun, so they move with it. The one set of
        // transforms has one fire point and one turret, the same numbers as in Cannon.
        return root.With(nameof(WeaponSupportMonoComponent), new JsonObject
        {
            ["visualModel"] = "@drone",
            ["moveType"] = (int)EWeaponSupportMoveType.FollowSpine,
            ["followSpline"] = RecordBundle.Embed(new SplinePath { knots = [.. Path] }, bundle),
            ["followSplineVelocityCurve"] = RecordBundle.Embed(new AnimationCurve(new CurveKey(0, 0.4f), new CurveKey(0.1f, 1.2f), new CurveKey(1, 0.5f)), bundle),
            ["followSplineVelocity"] = 18,
            ["fireSystemParameters"] = new JsonArray(RecordBundle.Embed(Cannon(), bundle)),
            ["customZoomPoint"] = Gun + "/sight",
            ["fireSystemTransforms"] = new JsonArray(new JsonObject
            {
                ["simpleFirePointTransforms"] = new JsonArray(new JsonObject { ["ffPoint"] = Gun + "/muzzle", ["fireEffectPoint"] = Gun + "/muzzle" }),
                ["simpleTurretTransforms"] = new JsonArray(new JsonObject { ["turret"] = Turret, ["gun"] = Gun, ["dym"] = Gun })
            })
        });
    }

    /// <summary>The body, and for each rotor an arm, a motor and a ring around it.</summary>
    private static PlainModel Frame()
    {
        PlainModel frame = new PlainModel()
            .Ball(Vector3.Zero, new Vector3(0.42f, 0.25f, 0.95f))
            .Ball(new Vector3(0, 0.16f, 0.3f), new Vector3(0.24f, 0.18f, 0.42f))
            .Box(new Vector3(0, 0.28f, -0.72f), new Vector3(0.03f, 0.36f, 0.26f));
        foreach (Vector3 hub in Rotors)
        {
            // Turns the outline's Z axis up to Y, then moves it to the hub. In the other order,
            // the rotation would swing the hub position as well.
            Matrix4x4 upright = Matrix4x4.CreateRotationX(-PI / 2) * Matrix4x4.CreateTranslation(hub);
            // The box is centred at 1.05 * sqrt(0.5) = 0.74 and is 1.48 long, so it runs from the
            // middle of the body to the hub. For the hub at X = Z = 1.05 the angle is 45 degrees.
            frame.Box(new Vector3(0, 0.05f, Arm * Sqrt(0.5f)), new Vector3(0.11f, 0.07f, Arm * Sqrt(2)), Matrix4x4.CreateRotationY(Atan2(hub.X, hub.Z)))
                .Revolve([(-0.26f, 0), (-0.22f, 0.1f), (-0.03f, 0.1f), (0.06f, 0)], upright)
                .Revolve([(-0.16f, 0.6f), (-0.16f, 0.63f), (0.06f, 0.66f), (0.06f, 0.61f), (-0.16f, 0.6f)], upright, sides: 20);
        }

        return frame;
    }

    private static SimpleVehicleFireSystemParameter Cannon()
    {
        var shell = new PenetrateBullet { Name = "20 mm AP-T", warhead = PenetrateWarhead.AC, caliber = 20, velocity = 1050, penetration = 62, damage = 24, fireRecoil = 0 };
        shell.moduleData.mass = 0.12f;
        // Comes after the other fields, as the effects are derived from the shell itself.
        shell.bulletVFX = ShellEffects.Of(shell);
        return new SimpleVehicleFireSystemParameter
        {
            simpleFirePoints = [new()],
            simpleTurrets = [new()],
            turretParameter = new TurretParameter { maxTurretAngle = 180, UpMaxDegree = 10, DownMaxDegree = 88, turretDegreesPerSecond = 240, gunDegreesPerSecond = 180 },
            tankFireParameter = new TankFireParameter
            {
                fireState = FireState.Advance,
                advanceFireClass = { MaxSmallAmmo = 40, SmallReloadTime = 0.14f, LargeReloadTime = 4 },
                AmmoCount = 160,
                dispersion = 0.35f,
                bulletData = [shell],
                muzzleFire = TankFireParameter.MuzzleFire.MuzzleFire_Small,
                sndxBulletSound = Sounds.Gun(shell.caliber)
            }
        };
    }
}
