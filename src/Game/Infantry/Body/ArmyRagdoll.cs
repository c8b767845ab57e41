namespace Vantrel.Core.FPS;

/// <summary>Ragdoll of a soldier: his capsules are detached from his bones, get mass and joints, and then drive the bones.</summary>
public sealed class ArmyRagdoll : SceneComponent
{
    /// <summary>Backward push in m/s for each metre of height. Without it, a soldier who stands upright would take long to fall.</summary>
    private const float Topple = 1.5f;

    /// <summary>In degrees: limits of twist and bend, and the bend below which a joint counts as straight.</summary>
    private const float Twist = 20, FullBend = 130, MinBendDegrees = 10;

    /// <summary>
    /// Limbs are light, and the solver never brings them to rest completely: below this speed for this
    /// long, a ragdoll counts as resting.
    /// </summary>
    private const float RestSpeed = 0.2f, RestSeconds = 0.3f;

    /// <summary>Capsules roll more than real limbs do, so their rotation is damped by this much after these first seconds of the fall.</summary>
    private const float FallSeconds = 1.3f, LyingAngularDrag = 30;

    /// <summary>Parents first. Arms and head are heavier than in life, or the trunk would tear them off.</summary>
    private static readonly Build[] Skeleton =
    [
        new(HumanBone.Hips, HumanBone.Hips, Mass: 18, Swing: 0),
        new(HumanBone.Chest, HumanBone.Hips, 16, 25),
        new(HumanBone.Head, HumanBone.Chest, 6, 35),
        new(HumanBone.LeftUpperLeg, HumanBone.Hips, 9, 60),
        new(HumanBone.RightUpperLeg, HumanBone.Hips, 9, 60),
        new(HumanBone.LeftLowerLeg, HumanBone.LeftUpperLeg, 6, null),
        new(HumanBone.RightLowerLeg, HumanBone.RightUpperLeg, 6, null),
        new(HumanBone.LeftUpperArm, HumanBone.Chest, 4, 80),
        new(HumanBone.RightUpperArm, HumanBone.Chest, 4, 80),
        new(HumanBone.LeftLowerArm, HumanBone.LeftUpperArm, 3, null),
        new(HumanBone.RightLowerArm, HumanBone.RightUpperArm, 3, null)
    ];

    private static readonly PhysicsMaterial Cloth = new() { Friction = 0.9f, FrictionCombine = Combine.Maximum };

    private readonly List<Part> _parts = [];
    private float _fallingFor, _restingFor;

    /// <param name="capsules">The soldier's capsules, still attached to his bones.</param>
    /// <param name="velocity">His velocity at death.</param>
    public void Fall(IReadOnlyList<InternalModule> capsules, Vector3 velocity)
    {
        Vector3 push = Vector3.Transform(-Transform.Forward, Turn.Euler(0, Rand.Game.Range(-50f, 50f), 0)) * Topple;
        foreach (Build build in Skeleton)
        {
            if (capsules.FirstOrDefault(capsule => ArmyHitBoxBuilder.BoneDefs[(int)capsule.GetIndex()].bone == build.Bone) is not { } module)
                continue;

            Part part = Unhook(module.Object, build);
            if (_parts.Count > 0)
                Join(part, _parts.Find(known => known.Build.Bone == build.Above) ?? _parts[0]);
            part.Body.Velocity = velocity + push * (part.Body.Position.Y - Transform.Position.Y - 0.4f);
            _parts.Add(part);
        }
    }

    protected override void OnFrame(float dt)
    {
        if (_fallingFor < FallSeconds && (_fallingFor += dt) >= FallSeconds)
            _parts.ForEach(static part => part.Body.AngularDrag = LyingAngularDrag);

        float fastest = 0;
        foreach (Part part in _parts)
        {
            // Only the root bone is moved, so that no limb is stretched.
            Transform capsule = part.Body.Transform;
            part.Bone.Rotation = capsule.Rotation * part.BoneTurn;
            if (part == _parts[0])
                part.Bone.Position = capsule.Position + Vector3.Transform(part.Joint, capsule.Rotation);
            fastest = MathF.Max(fastest, part.Body.Velocity.Length());
        }

        _restingFor = fastest < RestSpeed && _parts is [{ Body.IsSleeping: false }, ..] ? _restingFor + dt : 0;
        if (_restingFor > RestSeconds)
            _parts.ForEach(static part => part.Body.Sleep());
    }

    private static Part Unhook(SceneObject capsule, Build build)
    {
        Transform bone = capsule.Transform.Parent!;
        capsule.Transform.SetParent(null);
        capsule.Layer = SceneLayers.ArmyRig;
        capsule.Get<Collider>()!.Material = Cloth;
        RigidBody body = capsule.Get<RigidBody>()!;
        (body.Mass, body.Drag, body.AngularDrag, body.MaxAngularVelocity) = (build.Mass, 0.3f, 3, 12);
        body.Detection = CollisionDetection.Swept;
        (body.UseGravity, body.IsKinematic) = (true, false);
        return new Part(build, bone, body, capsule.Transform.DirectionToLocal(bone.Position - capsule.Transform.Position), Quaternion.Conjugate(capsule.Transform.Rotation) * bone.Rotation);
    }

    /// <summary>Connects two parts by a joint, whose angles count from the pose in which the soldier died.</summary>
    private void Join(Part part, Part above)
    {
        if (part.Build.Swing is { } swing)
        {
            part.Body.Object.Add<ConfigurableJoint>(joint =>
            {
                (joint.ConnectedBody, joint.Anchor, joint.Axis, joint.SecondaryAxis) = (above.Body, part.Joint, Vector3.UnitY, Vector3.UnitX);
                joint.AngularXMotion = joint.AngularYMotion = joint.AngularZMotion = JointMotion.Limited;
                (joint.AngularXLimits, joint.AngularYLimit, joint.AngularZLimit) = (new JointLimits(-Twist, Twist), swing, swing);
            });
            return;
        }

        // A knee or an elbow goes on bending in the direction in which it is bent already. A straight joint bends as a knee does.
        (Vector3 upper, Vector3 lower) = (above.Body.Transform.Up, part.Body.Transform.Up);
        float bend = Turn.Between(upper, lower);
        Vector3 axis = bend > MinBendDegrees ? Vector3.Cross(upper, lower) : Transform.Right;
        part.Body.Object.Add<HingeJoint>(joint =>
        {
            (joint.ConnectedBody, joint.Anchor, joint.Axis) = (above.Body, part.Joint, part.Body.Transform.DirectionToLocal(axis));
            (joint.UseLimits, joint.Limits) = (true, new JointLimits(-bend, MathF.Max(FullBend - bend, 0)));
        });
    }

    /// <param name="Mass">In kilograms.</param>
    /// <param name="Swing">Degrees to all sides; null for a hinge.</param>
    private sealed record Build(HumanBone Bone, HumanBone Above, float Mass, float? Swing);

    /// <param name="Joint">Start of the bone, in the body's frame.</param>
    /// <param name="BoneTurn">Rotation from the body's axes to the bone's.</param>
    private sealed record Part(Build Build, Transform Bone, RigidBody Body, Vector3 Joint, Quaternion BoneTurn);
}
