/*
 * Drives the animator, hand IK, head tracking and VRM forces of a character seated in a hatch.
 * OnControllerInit builds the helpers and places the character, after which Update, QuarterTick
 * and OnAnimatorIK keep him moving. The crew attachment's pose is the shared state: writing it
 * reaches the animator through the listener. On closing, PrepareHatchChanges ducks him and
 * PostHatchChanges conceals him once the lid has settled; on opening, the first reveals him and
 * the second restores his earlier pose. Deactivation cancels pending waits.
 */
namespace Vantrel.Core;

public readonly record struct HatchCharacterAnimationControllerConfig(
    VehicleCrewAttachment CrewAttachment, VehicleHatchAttachment HatchAttachment, CharacterMonoComponent Character);

/// <summary>
/// Animates a crew member in a hatch: holding the rim, swaying with
/// the vehicle, looking around, and ducking before the lid closes.
/// </summary>
public sealed class HatchCharacterAnimationController : GameComponent<HatchCharacterAnimationControllerConfig>,
    ICharacterAnimationController, IUpdatable, IQuarterTickable, IHatchWaiter
{
    private const string ControllerName = "hatchvrmanimationcontroller.controller";

    /// <summary>Delay from ducking to the movement of the lid, and from its opening to rising.</summary>
    private const float DuckSeconds = 2, RiseSeconds = 1;

    /// <summary>
    /// Limits on the length of each force before they are added, so their sum stays within 0.325
    /// before the character's own factor is applied.
    /// </summary>
    private const float MaxRideForce = 0.075f, MaxFireForce = 0.25f;
    private const float LeanPerTilt = 5;
    private const float GripRate = 2;

    private static readonly AnimatorProperty LeanX = AnimatorProperty.Id("LeanX"), LeanY = AnimatorProperty.Id("LeanY");
    private static readonly AnimatorProperty IsSit = AnimatorProperty.Id("IsSit"), IsClosed = AnimatorProperty.Id("IsClosed");

    /// <summary>
    /// Its token ends the waits of the hatch methods when the component is deactivated.
    /// </summary>
    private readonly Lifetime _life = new();
    private VehicleHeadTrackingProvider? _headTracking;
    private VrmFeatures? _vrm;
    /// <summary>
    /// The pose to return to when the lid opens; null while there is nothing to restore.
    /// </summary>
    private ECrewPose? _previousPose;

    /// <summary>IK weight of the hands on the rim.</summary>
    private float _weight = 1;

    public CharacterMonoComponent? character { get; set; }

    private VehicleHatchAttachment Hatch => Config.HatchAttachment;
    private PropValue<ECrewPose> Pose => Config.CrewAttachment.crewPose;

    public Task<AnimatorController?> GetAnimatorController() => SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<AnimatorController>(ControllerName);
    public AnimatorCulling GetCullingMode() => AnimatorCulling.Bones;
    public bool IsKeepAnimatorStateOnDisable() => true;

    /// <summary>Nothing to do: the crew attachment removes this component.</summary>
    public void DisposeController() { }

    /// <summary>
    /// Needs the character to be assigned first. Head tracking is built before the face provider,
    /// which takes it as an argument.
    /// </summary>
    public void OnControllerInit()
    {
        VehicleInitSystem vehicle = Hatch.vehicle!;
        _headTracking = new VehicleHeadTrackingProvider(vehicle, character!.GetLookAtControl());
        if (character.isVrmModel)
        {
            VrmVehicleExpressionProvider? face = character.GetExpressionControl() is { } control ? new(vehicle, control, _headTracking) : null;
            _vrm = new VrmFeatures(new VrmVehicleForceProvider(vehicle), face);
        }

        Transform seat = Hatch.hatchTransform!;
        // Lowers the character along the seat's own up axis, so the offset also holds on a tilted
        // vehicle: a start position of 1.2 puts him 1.2 units below the seat.
        character.Transform.SetPose(seat.Position - seat.Up * character.characterData!.hatchStartPosition, seat.Rotation);
        // The listener reacts to later changes of the pose, so the current one is applied by hand.
        // This must precede the Advance below, which plays the animation for these parameters.
        RefreshAnimParameters(default, Pose.Get());
        if (Pose.Get() == ECrewPose.SittingClose)
        {
            // Spawned below a closed lid: skip the animation of ducking.
            (_previousPose, _weight) = (ECrewPose.Standing, 0);
            character.animator?.Advance(DuckSeconds);
        }
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _life.Begin();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Hatch.Component?.AddHatchWaiter(this);
        Listen(Pose, RefreshAnimParameters);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        Hatch.Component?.RemoveHatchWaiter(this);
    }

    public void Update(float dt)
    {
        // Skips frames without elapsed time, so the providers get no zero or negative step from
        // here.
        if (!character.Exists() || dt <= 0)
            return;

        if (_vrm?.forceProvider is { } forces)
        {
            forces.CalculateAcceleration(dt);
            // Each force is capped on its own, so a rough ride does not use up the share of the
            // gun's recoil.
            Vector3 force = AtMost(forces.GetAccelerationForce(dt), MaxRideForce) + AtMost(forces.GetFireForce(dt), MaxFireForce);
            character.vrm10Instance!.ExternalForce = force * character.characterData!.externalForceFactor;
            Vector2 lean = forces.GetTiltVector(character.Transform, dt) * LeanPerTilt;
            character.animator!.SetFloat(LeanX, lean.X);
            character.animator.SetFloat(LeanY, lean.Y);
        }

        _headTracking?.OnTick(dt);
    }

    public void QuarterTick(float interval)
    {
        if (character.Exists())
            _headTracking?.OnLogicTick(interval);
    }

    public void OnAnimatorIK(int layerIndex)
    {
        if (!character.Exists())
            return;

        // Moves a fraction of the remaining way per call: with a delta of 0.02 the fraction is
        // 0.04, so when ducking the weight goes from 1 to 0.96, then to about 0.92. The clamp
        // prevents overshooting: from a delta of 0.5 on, the target is reached at once.
        _weight = float.Lerp(_weight, Pose.Get() == ECrewPose.SittingClose ? 0 : 1, Math.Clamp(GripRate * GameTime.Delta, 0, 1));
        Hold(Limb.LeftHand, Hatch.leftHandSlotTransform);
        Hold(Limb.RightHand, Hatch.rightHandSlotTransform);
    }

    public async Task PrepareHatchChanges(bool isOpen)
    {
        if (isOpen)
        {
            // Reveals the character before the lid moves, as he may have been concealed when it
            // closed.
            Config.CrewAttachment.SetHatchConcealed(false);
            return;
        }

        // Keeps a pose that is still waiting to be restored. If closing is prepared twice, the
        // second call would otherwise store SittingClose and he would stay down after opening.
        _previousPose ??= Pose.Get();
        Pose.Set(ECrewPose.SittingClose);
        if (!await Wait(Frame.Delay(DuckSeconds, _life.Token)) || !character.Exists())
            return;

        // Finish the movement here: the hands release the rim only while a camera
        // renders the character, and in a hidden vehicle he is not animated at all.
        _weight = 0;
        if (!character.Object.Active)
            character.animator?.Advance(DuckSeconds);
    }

    public async Task PostHatchChanges(bool isOpen)
    {
        if (isOpen)
        {
            // Without a stored pose there is no wait. If the wait is cancelled, the stored pose
            // remains until OnRecycled clears it.
            if (_previousPose is not { } pose || !await Wait(Frame.Delay(RiseSeconds, _life.Token)))
                return;
            _previousPose = null;
            Pose.Set(pose);
        }
        else if (Hatch.Component is { } lid && await Wait(Frame.Until(lid.isSettled.Get, _life.Token)) && !lid.IsHatchOpenedOrSemiOpen())
        {
            // The lid is checked again after the wait because it may have settled open; concealing
            // him then would leave a visible hatch empty.
            Config.CrewAttachment.SetHatchConcealed(true);
        }
    }

    public override void OnDeactivate()
    {
        // Ended first, so that pending hatch waits return false instead of going on with a
        // character that is cleared below.
        _life.End();
        _vrm?.Dispose();
        _headTracking?.Dispose();
        (_vrm, _headTracking, character) = (null, null, null);
        base.OnDeactivate();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_weight, _previousPose) = (1, null);
    }

    /// <summary>
    /// Shortens a vector but keeps its direction: a length of 0.5 with a limit of 0.25 is halved. A
    /// zero vector fails the strict comparison and is therefore not normalised, which would yield
    /// NaN.
    /// </summary>
    private static Vector3 AtMost(Vector3 force, float length) => force.LengthSquared() > length * length ? Vector3.Normalize(force) * length : force;

    /// <summary>Returns false if the character has left the hatch meanwhile.</summary>
    private static async Task<bool> Wait(FrameWait wait)
    {
        try
        {
            await wait;
            return true;
        }
        catch (OperationCanceledException)
        {
            // Only cancellation becomes false; other exceptions still reach the caller.
            return false;
        }
    }

    private void Hold(Limb hand, Transform? slot)
    {
        if (slot is not null)
            character!.animator!.SetIKGoal(hand, slot.Position, slot.Rotation, _weight, _weight);
    }

    /// <summary>
    /// Sitting sets IsSit alone, SittingClose sets both flags, and Standing clears both. The
    /// earlier pose is not used; the parameter is there for the listener.
    /// </summary>
    private void RefreshAnimParameters(ECrewPose before, ECrewPose pose)
    {
        character?.animator?.SetBool(IsSit, pose is ECrewPose.Sitting or ECrewPose.SittingClose);
        character?.animator?.SetBool(IsClosed, pose == ECrewPose.SittingClose);
    }
}
