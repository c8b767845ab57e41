using static Vantrel.Core.EInternalModuleType;

namespace Vantrel.Core.FPS;

/// <summary>Fits a capsule along each limb of a soldier. They are his modules, as engine and crew are a tank's.</summary>
public static class ArmyHitBoxBuilder
{
    /// <summary>Length of a limb whose end is unknown, as a fraction of the soldier's height.</summary>
    private const float FallbackSegmentHeightRatio = 0.125f;
    private const float MinSegmentLength = 1e-4f;

    public static readonly IReadOnlyList<BoneDef> BoneDefs =
    [
        new(HumanBone.Head, HumanBone.Neck, HumanBone.Chest, 0.55f, Head, 30) { extendAwayFromEnd = true, lengthScale = 1.6f },
        new(HumanBone.Chest, HumanBone.Neck, HumanBone.Head, 0.48f, Heart, 40),
        new(HumanBone.Hips, HumanBone.Chest, HumanBone.Spine, 0.56f, Torso, 80),
        new(HumanBone.LeftUpperLeg, HumanBone.LeftLowerLeg, HumanBone.LeftFoot, 0.15f, Leg, 50),
        new(HumanBone.RightUpperLeg, HumanBone.RightLowerLeg, HumanBone.RightFoot, 0.15f, Leg, 50),
        new(HumanBone.LeftLowerLeg, HumanBone.LeftFoot, null, 0.13f, Leg, 40),
        new(HumanBone.RightLowerLeg, HumanBone.RightFoot, null, 0.13f, Leg, 40),
        new(HumanBone.LeftUpperArm, HumanBone.LeftLowerArm, HumanBone.LeftHand, 0.14f, Arm, 35),
        new(HumanBone.RightUpperArm, HumanBone.RightLowerArm, HumanBone.RightHand, 0.14f, Arm, 35),
        new(HumanBone.LeftLowerArm, HumanBone.LeftHand, null, 0.13f, Arm, 30),
        new(HumanBone.RightLowerArm, HumanBone.RightHand, null, 0.13f, Arm, 30)
    ];

    private static Mesh? _capsuleMesh;

    /// <param name="hostRoot">Lies at the soldier's feet, and moves with him.</param>
    public static ArmyCharacterReferences Build(Animator animator, BaseCharacterData characterData, ArmyInitSystem armyInitSystem, Transform hostRoot)
    {
        ArmyCharacterReferences references = hostRoot.Object.Add<ArmyCharacterReferences>();
        references.BotPoint = Scene.Create("BotPoint", hostRoot);
        references.FollowHeight(characterData.height);
        references.armyModules = [.. BoneDefs.Select((row, index) => TryCreateModule(animator, characterData, armyInitSystem, row, index)).OfType<InternalModule>()];
        return references;
    }

    private static InternalModule? TryCreateModule(Animator animator, BaseCharacterData characterData, ArmyInitSystem armyInitSystem, BoneDef row, int index)
    {
        if (animator.GetBone(row.bone) is not { } bone)
            return null;

        Vector3 segment = ComputeLocalSegment(animator, bone, row, characterData);
        float length = segment.Length(), width = 2 * length * row.radiusRatio;
        if (length < MinSegmentLength)
            return null;

        // The straight part spans the limb; the caps reach beyond it.
        SceneObject capsule = Scene.Create($"Module_{row.bone}", bone);
        capsule.Layer = SceneLayers.InternalHitBoxLayer;
        capsule.Transform.SetLocalPose(segment / 2, Turn.FromTo(Vector3.UnitY, segment));
        capsule.Transform.LocalScale = new Vector3(width, (length + width) / 2, width);
        capsule.Add<RigidBody>(static body => (body.IsKinematic, body.UseGravity) = (true, false));
        capsule.Add<CapsuleCollider>();
        capsule.Add<MeshRenderer>(static shape => (shape.Mesh, shape.Enabled) = (GetCapsuleMesh(), false));
        InternalModule module = capsule.Add<InternalModule>(part => (part.moduleType, part.HitPoint) = (row.moduleType, row.hitPoint));
        module.Initialize(armyInitSystem);
        module.SetIndex(index);
        return module;
    }

    private static Vector3 ComputeLocalSegment(Animator animator, Transform bone, BoneDef row, BaseCharacterData characterData)
    {
        Transform? end = animator.GetBone(row.endBone) ?? (row.fallbackEndBone is { } other ? animator.GetBone(other) : null);
        return end is null
            ? bone.ToLocal(bone.Position + Vector3.UnitY * (characterData.height * FallbackSegmentHeightRatio))
            : bone.ToLocal(end.Position) * (row.extendAwayFromEnd ? -row.lengthScale : row.lengthScale);
    }

    /// <summary>The capsule that the x-ray view shows: of radius 0.5 and height 2, like an unscaled collider.</summary>
    private static Mesh GetCapsuleMesh()
    {
        if (_capsuleMesh is not null)
            return _capsuleMesh;

        var shape = new MeshBuilder();
        shape.AddLathe(Vector3.Zero, Vector3.UnitY, segments: 12,
            (0, -1), (0.25f, -0.933f), (0.433f, -0.75f), (0.5f, -0.5f), (0.5f, 0.5f), (0.433f, 0.75f), (0.25f, 0.933f), (0, 1));
        return _capsuleMesh = shape.Build("Capsule");
    }

    /// <param name="bone">The bone where the capsule begins, and to which it is attached.</param>
    /// <param name="endBone">The bone that gives the capsule's direction and length.</param>
    /// <param name="fallbackEndBone">Used if the model has no <paramref name="endBone"/>.</param>
    /// <param name="radiusRatio">Radius as a fraction of the length.</param>
    public readonly record struct BoneDef(HumanBone bone, HumanBone endBone, HumanBone? fallbackEndBone, float radiusRatio, EInternalModuleType moduleType, int hitPoint)
    {
        /// <summary>Whether the capsule extends away from the end bone, as the head's does: no bone marks its top, so the neck is given.</summary>
        public bool extendAwayFromEnd { get; init; }
        public float lengthScale { get; init; } = 1;
    }
}
