using Vantrel.Core.FPS;

namespace Vantrel.ContentBuilder;

/// <summary>
/// How a soldier holds one weapon, computed from the weapon's points. Gives both the clips of the arms and the values by which the game keeps the
/// hands on it. The weapon's own origin lies on its bore, above the grip.
/// </summary>
public sealed class WeaponGrip
{
    /// <summary>The magazine is in the hand between these fractions of a reload.</summary>
    public const float MagazineOut = 0.22f, MagazineIn = 0.72f;

    private static readonly Quaternion InRightHand = Turn.Euler(ArmyWeaponSlotConfig.WeaponLocalRotation);
    private static readonly Vector3 LeftElbow = new(-0.45f, -1, 0);

    // Rotations of the left hand: below a stock, around something upright, and from above.
    private static readonly Quaternion Cradling = LeftHand(new(0.8f, 0.14f, 0.58f), new(0.1f, -1, 0));
    private static readonly Quaternion Gripping = LeftHand(new(0.5f, 0.3f, 0.85f), new(-1, 0, 0.55f));
    private static readonly Quaternion Covering = LeftHand(new(0.65f, 0.45f, 0.6f), new(-0.8f, 1, 0));

    private readonly WeaponPoints _points;
    private readonly Style _style;

    /// <summary>Pose of the weapon while the soldier aims straight ahead.</summary>
    private readonly RigidTransform _aimed;

    /// <summary>The left wrist, as seen from the weapon.</summary>
    private readonly RigidTransform _support;

    public WeaponGrip(WeaponPoints points)
    {
        _points = points;
        _style = points.Carry switch
        {
            "stock" => new Style(new(0.135f, 1.542f, 0.015f), 40, new(36, 14, -20), new(0.9f, -0.8f, 0), new RigidTransform(new Vector3(0.1f, 1.25f, 0.25f), -20, -58, -12)),
            "hands" => new Style(new(0.06f, 1.58f, 0.53f), 14, new(26, 0, -5), new(0.6f, -1, 0), new RigidTransform(new Vector3(0.07f, 1.24f, 0.33f), 35, -22)),
            "shoulder" => new Style(new(0.175f, 1.555f, -0.08f), 30, new(8, 6, 5), new(0.5f, -1, 0), new RigidTransform(new Vector3(0.185f, 1.63f, 0.16f), -22)),
            _ => throw new ContentException($"A weapon cannot be carried by '{points.Carry}'. Choose one of stock, hands, shoulder.")
        };
        _aimed = new RigidTransform(_style.Rest + Vector3.UnitZ * (points.Grip.Z - points.Rest) / 1000);
        _support = LeftWristAround(points.Place(points.Support), points.IsSupportUpright ? Gripping : Cradling);
    }

    /// <summary>A rifle of no particular kind, for weapons that bring no clips.</summary>
    public static WeaponGrip Usual { get; } = new(new WeaponPoints { Grip = new(0, -75, 270), Support = new(0, -30, 500), Magazine = new(0, -110, 410), Muzzle = 1000 });

    /// <summary>The values by which the game keeps the hands on the weapon. They are complete, not differences to the usual weapon.</summary>
    public ArmyWeaponSlotConfig Slot => new()
    {
        leftHandTargetOffset = _support.Position,
        leftHandTargetEuler = Turn.Angles(_support.Rotation) + new Vector3(360, 360, 0),
        leftElbowHintOffset = LeftElbow * 0.6f,
        weaponPositionOffset = BareHands.Hollow - Vector3.Transform(_points.Place(_points.Grip), InRightHand)
    };

    /// <summary>Pose of a soldier who stands upright and carries the weapon.</summary>
    public (SkeletonPose Pose, RigidTransform Weapon) Carried => (Arms(_style.Carried, twist: -_style.Blade, sighting: 0), _style.Carried);

    /// <summary>All clips that depend on the weapon.</summary>
    public AnimationClip[] Clips() => [Idle(), Fire(), Reload("BodyReload", isEmpty: false), Reload("BodyEmptyReload", isEmpty: true), Wield(), Throw(), Sprint()];

    private static Quaternion LeftHand(Vector3 fingers, Vector3 back)
    {
        Vector3 thumb = Vector3.Cross(-fingers, back);
        return Turn.Look(thumb, Vector3.Cross(thumb, -fingers));
    }

    private static RigidTransform LeftWristAround(Vector3 place, Quaternion hand) => new(place - Vector3.Transform(BareHands.Hollow * new Vector3(-1, 1, 1), hand), hand);

    private AnimationClip Idle() => SkeletonPose.BakeClip("BodyIdle", 3.6f, loops: true, phase =>
        Arms(_aimed.Moved(0.002f * Cos(phase * Tau), 0.004f * Sin(phase * Tau), 0), bow: -0.9f * Sin(phase * Tau)));

    private AnimationClip Fire() => SkeletonPose.BakeClip("BodyFire", 0.1f + 0.12f * _points.Kick, loops: false, share =>
    {
        float blow = _points.Kick * (share < 0.125f ? share / 0.125f : 1 - Noise.SmoothStep(0.125f, 1, share));
        return Arms(_aimed.Moved(0, 0.006f * blow, -0.02f * blow), bow: -1.8f * blow, twist: 2 * blow);
    });

    /// <summary>The rig points the muzzle at the target, so the clip can only move the weapon and cant it.</summary>
    private AnimationClip Reload(string name, bool isEmpty) => SkeletonPose.BakeClip(name, 2.4f, loops: false, share =>
    {
        bool isOnTop = _points.Pull.Y > 0;
        RigidTransform near = _points.Carry switch
        {
            "hands" => _aimed.Moved(0.01f, -0.17f, -0.13f) * new RigidTransform(default, roll: -28),
            "shoulder" => _aimed.Moved(0.02f, -0.02f, 0.1f),
            _ => _aimed.Moved(0.06f, isOnTop ? -0.25f : -0.19f, -0.05f) * new RigidTransform(default, roll: isOnTop ? 22 : -32)
        };
        RigidTransform weapon = RigidTransform.Along(share, (0, _aimed), (0.16f, near), (0.7f, near),
            (MagazineIn + 0.02f, near.Moved(0, isOnTop ? -0.015f : 0.02f, 0)), (0.86f, near), (1, _aimed));

        RigidTransform seated = LeftWristAround(_points.Place(_points.Magazine), isOnTop ? Covering : Gripping),
            free = seated with { Position = seated.Position + _points.Pull / 1000 };
        var pouch = new RigidTransform(new Vector3(-0.17f, 1.16f, 0.16f), LeftHand(new(0.4f, -1, 0.3f), new(-1, 0, 0.6f)));
        RigidTransform handle = LeftWristAround(new Vector3(-0.03f, 0.015f, _points.Carry == "hands" ? 0.05f : 0.2f), Gripping);
        (float, RigidTransform)[] ending = isEmpty ? [(0.83f, weapon * handle), (0.89f, weapon * handle.Moved(0, 0, -0.08f))] : [(0.8f, weapon * seated.Moved(-0.02f, 0, 0))];
        RigidTransform left = RigidTransform.Along(share,
        [
            (0, weapon * _support), (MagazineOut - 0.04f, weapon * seated), (MagazineOut + 0.01f, weapon * seated), (0.31f, weapon * free), (0.44f, pouch),
            (0.5f, pouch.Moved(0, -0.025f, 0)), (0.64f, weapon * free), (MagazineIn - 0.01f, weapon * seated), (MagazineIn + 0.03f, weapon * seated),
            .. ending, (1, weapon * _support)
        ]);
        float busy = Noise.SmoothStep(0, 0.16f, share) * Noise.SmoothStep(1, 0.86f, share);
        return Arms(weapon, left, twist: -8 * busy, sighting: 1 - busy, looksDown: 24 * busy);
    });

    private AnimationClip Wield() => SkeletonPose.BakeClip("BodyWield", 0.4f, loops: false, share =>
    {
        float up = Noise.SmoothStep(0, 1, share);
        return Arms(RigidTransform.Between(_aimed.Moved(0.06f, -0.3f, -0.08f) * new RigidTransform(default, roll: 25), _aimed, up), bow: 5 * (1 - up), sighting: up);
    });

    /// <summary>A throw with the left hand: the right one keeps the weapon.</summary>
    private AnimationClip Throw() => SkeletonPose.BakeClip("GrenadeThrow", 1.1f, loops: false, share =>
    {
        float busy = Noise.SmoothStep(0, 0.25f, share) * Noise.SmoothStep(1, 0.75f, share), wound = Noise.SmoothStep(0.1f, 0.45f, share) * Noise.SmoothStep(0.65f, 0.5f, share);
        RigidTransform weapon = RigidTransform.Between(_aimed, _aimed.Moved(0.08f, -0.25f, -0.04f), busy);
        RigidTransform left = RigidTransform.Along(share,
            (0, weapon * _support), (0.2f, new RigidTransform(new Vector3(-0.2f, 1.15f, 0.14f), Gripping)),
            (0.48f, new RigidTransform(new Vector3(-0.34f, 1.68f, -0.16f), LeftHand(new(0, 1, -0.4f), -Vector3.UnitZ))),
            (0.64f, new RigidTransform(new Vector3(-0.12f, 1.62f, 0.55f), LeftHand(Vector3.UnitZ, Vector3.UnitY))), (1, weapon * _support));
        return Arms(weapon, left, twist: -40 * wound, sighting: 1 - busy);
    });

    /// <summary>A clip of the whole body: the layers of legs and arms both play it.</summary>
    private AnimationClip Sprint() => SkeletonPose.BakeClip("Sprint", LegClips.Dash.Seconds, loops: true, phase =>
    {
        SkeletonPose pose = LegClips.Stride(LegClips.Dash, new Vector2(0, new ArmyMovementConfig().runSpeed), phase);
        return pose.Under(Arms(_style.Carried, bow: -6, twist: (_points.Carry == "shoulder" ? 18 : 0) - _style.Blade, sighting: 0, looksDown: -12));
    });

    /// <summary>Pose of everything from the chest up, over an upright spine.</summary>
    /// <param name="left">The left wrist, if it is not at its usual place on the weapon.</param>
    /// <param name="sighting">1 with the head down at the sights.</param>
    private SkeletonPose Arms(RigidTransform weapon, RigidTransform? left = null, float bow = 0, float twist = 0, float sighting = 1, float looksDown = 0)
    {
        Vector3 neck = _style.Neck * sighting + new Vector3(looksDown / 2, (_style.Blade + twist) / 2 * (1 - sighting), 0);
        RigidTransform right = weapon * new RigidTransform(Vector3.Zero, Quaternion.Conjugate(InRightHand)) * new RigidTransform(-Slot.weaponPositionOffset);
        return new SkeletonPose()
            .Set(HumanBone.Chest, Turn.Euler(11 + bow, 0, 0) * Turn.Euler(0, _style.Blade + twist, 0))
            .Set(HumanBone.Neck, Turn.Euler(neck))
            .Set(HumanBone.Head, Turn.Euler(9 * sighting + looksDown + bow, 3 * sighting, _style.Neck.Z * 0.7f * sighting))
            .Arm(1, right, Vector3.Lerp(new Vector3(0.7f, -0.6f, -0.6f), _style.RightElbow, sighting))
            .Arm(-1, left ?? weapon * _support, LeftElbow);
    }

    /// <param name="Rest">Point of the bore at the Z of <see cref="WeaponPoints.Rest"/>, in the soldier's space, while the soldier aims.</param>
    /// <param name="Blade">Degrees by which the chest turns to the right.</param>
    /// <param name="Neck">Angles of the neck while the soldier looks through the sights.</param>
    /// <param name="Carried">Pose of the weapon while the soldier sprints, or stands without aiming.</param>
    private sealed record Style(Vector3 Rest, float Blade, Vector3 Neck, Vector3 RightElbow, RigidTransform Carried);
}
