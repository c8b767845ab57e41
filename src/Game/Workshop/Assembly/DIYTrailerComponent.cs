namespace Vantrel.Core;

/// <summary>Marks the renderers of a trailer, which stay visible while the exterior of the towing vehicle is hidden.</summary>
public sealed class DIYTrailerRendererComponent : SceneComponent;

/// <summary>A working trailer. It rolls on wheels of its own, and can be dropped and taken up again.</summary>
public sealed class DIYTrailerComponent : SceneComponent
{
    private DIYTrailerReference _parts = null!;
    private TrailerParameter _parameter = null!;
    private RigidBody _carrier = null!;
    private ConfigurableJoint? _joint;

    /// <summary>Brake torque of each wheel, in newton metres.</summary>
    private float _brakeTorque;

    public event Action? OnReAttach;
    public event Action? OnDeAttach;

    /// <summary>Drive of the vehicle that the trailer belongs to.</summary>
    public IVehicleController? m_controllableVehicle { get; set; }

    /// <summary>True in a replay: the recording decides when the trailer is attached, at any distance.</summary>
    public bool IsPlayedBack { get; set; }

    /// <summary>The trailer's own body.</summary>
    public RigidBody m_trailerRig { get; private set; } = null!;

    public bool IsAttached => _joint?.ConnectedBody.Exists() ?? false;

    /// <summary>Bounds of the trailer's plates and modules, and of those of all parts on the trailer, in local space.</summary>
    public Bounds ArmourBounds { get; private set; }

    private Transform Hitch => _parts.attachPoint?.Transform ?? Transform;

    /// <summary>Configures the trailer. It stays fixed to the vehicle's model until it is attached.</summary>
    /// <param name="data">The part.</param>
    /// <param name="rule">The trailer's rule in the design.</param>
    /// <param name="reference">The trailer's model.</param>
    /// <param name="carrier">The body that the trailer is attached to at first.</param>
    /// <param name="load">Weight of the parts on the trailer, in kilograms.</param>
    public void Initialize(DIYTrailerData data, DIYUserDefined.Rule rule, DIYTrailerReference reference, RigidBody carrier, float load)
    {
        (_parts, _carrier, _parameter) = (reference, carrier, data.GetTrailerParam(rule));
        RigidBody body = m_trailerRig = reference.trailerRigd ?? throw new InvalidOperationException($"the trailer '{data.GetDisplayName()}' has no body");
        body.Mass = _parameter.mass + load;

        // Springs and brakes get stronger with the load. On a larger wheel, a brake holds less.
        float burden = 1 + load / Math.Max(1, data.trailerParmeter.mass), scale = MathF.Abs(Transform.Scale.Y);
        _brakeTorque = _parameter.brakeTorque * burden * scale;
        body.Drag = _parameter.drag;
        body.AngularDrag = _parameter.angularDrag;
        DIYAssemblyKinematicGuard.Hold(body);
        foreach (WheelCollider wheel in reference.trailerWheelReferences.Select(static wheel => wheel.wheelCollider).OfType<WheelCollider>())
        {
            (float spring, float damper, float target) = wheel.SuspensionSpring;
            wheel.SuspensionSpring = new JointSpring(spring * burden, damper * burden, target);
            wheel.Mass *= DIYTrailerData.GetWheelMassScale(rule);
            wheel.Radius *= scale;
        }

        List<MeshRenderer> renderers = Object.Collect<MeshRenderer>();

        // Skip renderers that are marked already, as those of a second trailer may be.
        foreach (MeshRenderer renderer in renderers.Where(static renderer => renderer.Object.Get<DIYTrailerRendererComponent>() is null))
            renderer.Object.Add<DIYTrailerRendererComponent>();
        Matrix4x4.Invert(Transform.Matrix, out Matrix4x4 toOwn);
        ArmourBounds = renderers.Where(static renderer => renderer is { Mesh: not null, Object.Layer: SceneLayers.HitBoxLayer or SceneLayers.InternalHitBoxLayer })
            .Aggregate(Bounds.Empty, (all, renderer) => all.Union(renderer.Mesh!.Bounds.Transformed(renderer.Transform.Matrix * toOwn)));
    }

    /// <summary>Attaches the trailer to a body, by default the one that it was built onto.</summary>
    /// <param name="isReattach">False only when the trailer is attached for the first time.</param>
    /// <param name="overrideRig">Another body with a hitch, to attach the trailer to.</param>
    public void Attach(bool isReattach, RigidBody? overrideRig = null)
    {
        TrailerComponentManager manager = TrailerComponentManager.Instance;
        RigidBody body = overrideRig ?? _carrier;
        if (!isReattach)
        {
            // From now on, the trailer moves by itself instead of with the vehicle's model.
            Transform.SetParent(null);
            DIYAssemblyKinematicGuard.RestoreAll(Object);
            m_trailerRig.IsKinematic = false;
            m_trailerRig.UseGravity = true;
            manager.trailers.Add(this);
            if (_parts.attachablePoint is { } further)
                manager.SetAnchor(m_trailerRig, further.Transform);
            if (manager.GetAnchor(body) is null)
            {
                Transform anchor = Scene.Create("TrailerAnchor", body.Transform).Transform;
                anchor.Position = Hitch.Position;
                manager.SetAnchor(body, anchor);
            }
        }

        Transform hitch = manager.GetAnchor(body) ?? throw new InvalidOperationException("nothing can be hitched to this body");
        Vector3 gap = hitch.Position - Hitch.Position;
        if (gap.LengthSquared() > 1e-6f)
            m_trailerRig.Position += gap;
        _joint ??= _parts.configurableJoint = Object.Add<ConfigurableJoint>(static joint => SetMotions(joint, JointMotion.Free, JointMotion.Free));
        _joint.Anchor = Transform.ToLocal(Hitch.Position);
        _joint.Axis = _parameter.axis;
        _joint.SecondaryAxis = Vector3.UnitX;
        _joint.ConnectedAnchor = body.Transform.ToLocal(hitch.Position);
        _joint.AngularXLimits = new JointLimits(_parameter.lowAngularXLimit, _parameter.highAngularXLimit);
        _joint.AngularYLimit = _parameter.angularYLimit;
        _joint.AngularZLimit = _parameter.angularZLimit;
        SetMotions(_joint, JointMotion.Locked, JointMotion.Limited);
        _joint.ConnectedBody = body;
        PutDownLegs(false);
    }

    /// <summary>Detaches the trailer, which then stands on its legs.</summary>
    public void DeAttach()
    {
        if (_joint is null)
            return;

        _joint.EnableCollision = false;
        SetMotions(_joint, JointMotion.Free, JointMotion.Free);
        _joint.ConnectedBody = null;
        PutDownLegs(true);
        OnDeAttach?.Invoke();
    }

    /// <summary>Whether the trailer can be attached to a body now. In a replay, any distance is allowed.</summary>
    /// <param name="rig">Body of a vehicle or of another trailer.</param>
    /// <param name="offset">From the trailer to the hitch.</param>
    public bool CanReAttach(RigidBody rig, out Vector3 offset)
    {
        offset = default;
        if (IsInChain(rig) || TrailerComponentManager.Instance.GetAnchor(rig) is not { } anchor)
            return false;

        offset = anchor.Position - Hitch.Position;
        return IsPlayedBack || offset.Length() <= _parameter.reattachMaxDistance;
    }

    /// <summary>The body that the trailer can be attached to now: the vehicle itself, or else another of its trailers.</summary>
    public RigidBody? FindHitch(VehicleInitSystem vehicle) =>
        vehicle.referenceManager!.trailerComponetList.Select(static trailer => trailer.m_trailerRig).Prepend(vehicle.GetRigidbody()!).FirstOrDefault(body => CanReAttach(body, out _));

    public void ReAttach(RigidBody rig)
    {
        Attach(isReattach: true, rig);
        OnReAttach?.Invoke();
    }

    /// <summary>Moves the trailer behind its hitch, after the towing body was moved elsewhere.</summary>
    public void SnapToHitch()
    {
        if (_joint?.ConnectedBody is not { } body || !body.Exists())
            return;

        m_trailerRig.Rotation = body.Rotation;
        Attach(isReattach: true, body);
        (m_trailerRig.Velocity, m_trailerRig.AngularVelocity) = (body.Velocity, Vector3.Zero);
    }

    /// <summary>Removes the trailer when its vehicle leaves the scene.</summary>
    public void OnOwnerDestroyed() => SceneNodeManager.ObjectDestroy(Object);

    private void PutDownLegs(bool isDown) => _parts.legs.ForEach(leg => leg.Active = isDown);

    protected override void OnPhysicsStep(float step)
    {
        bool isHeld = !IsAttached || m_controllableVehicle is { hasBrake: true };
        foreach (TrailerWheelReference wheel in _parts.trailerWheelReferences)
            wheel.wheelCollider?.BrakeTorque = isHeld ? _brakeTorque : 0;
    }

    protected override void OnLateFrame(float dt)
    {
        foreach (TrailerWheelReference wheel in _parts.trailerWheelReferences)
        {
            if (wheel is not { wheelCollider: { } collider, visualWheelGo: { } seen })
                continue;

            collider.GetWorldPose(out Vector3 position, out Quaternion rotation);
            seen.Transform.SetPose(position, rotation);
        }
    }

    protected override void OnRemoved() => TrailerComponentManager.Instance?.trailers.Remove(this);

    /// <summary>True if a body is the trailer's own, or is towed by it.</summary>
    private bool IsInChain(RigidBody body)
    {
        for (RigidBody? at = body; at is not null; at = TrailerComponentManager.Instance.trailers.Find(trailer => trailer.m_trailerRig == at)?._joint?.ConnectedBody)
        {
            if (at == m_trailerRig)
                return true;
        }

        return false;
    }

    private static void SetMotions(ConfigurableJoint joint, JointMotion linear, JointMotion angular)
    {
        joint.XMotion = joint.YMotion = joint.ZMotion = linear;
        joint.AngularXMotion = joint.AngularYMotion = joint.AngularZMotion = angular;
    }
}
