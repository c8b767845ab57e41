/*
 * Counts how long all check points of a vehicle have been under water without a break, and
 * destroys the vehicle when the limit is reached. Initialize adds the counting component, which
 * fixes its limit and whether it runs at all on activation. Its ticks skip remotely controlled
 * pawns; for a death that is reported instead, HandleToldEnd only assigns the kill.
 */
namespace Vantrel.Core;

/// <summary>Drowns a vehicle whose check points have all been under water for a while.</summary>
public sealed class VehicleSinkAttachment : SpecificVehicleAttachment
{
    public const float DEFAULT_TIME_TO_SINK = 3;

    public bool isOverrideTimeToSink;
    public float overrideTimeToSink = DEFAULT_TIME_TO_SINK;

    /// <summary>Points that must all be under water. Without any, the attachment does nothing.</summary>
    public Transform[] sinkCheckPoints = [];

    [NotStored] public VehicleSinkAttachmentComponent? Component;

    public override string GetPackageName() => "com.Velmora.Sink";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleSinkAttachmentComponent, VehicleSinkAttachmentComponentConfig>(new(this, owner));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public sealed class VehicleSinkAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleSinkAttachment>;

public sealed class VehicleSinkAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleSinkAttachmentSlot sinkAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => sinkAttachmentSlot;
}

public readonly record struct VehicleSinkAttachmentComponentConfig(VehicleSinkAttachment Data, VehicleInitSystem Vehicle);

public sealed class VehicleSinkAttachmentComponent : GameComponent<VehicleSinkAttachmentComponentConfig>, IQuarterTickable
{
    private bool _isEnabled;
    private float _timeToSink, _sinkTotalTime;

    /// <summary>
    /// TrueForAll is also true for an empty array, so callers check _isEnabled first, which
    /// requires at least one point.
    /// </summary>
    private bool IsUnder => Array.TrueForAll(Config.Data.sinkCheckPoints, static point => OceanManager.Instance.IsUnderSea(point.Position));

    public override void OnActivate()
    {
        base.OnActivate();
        VehicleSinkAttachment data = Config.Data;
        _timeToSink = data.isOverrideTimeToSink ? data.overrideTimeToSink : VehicleSinkAttachment.DEFAULT_TIME_TO_SINK;
        // Decided once per activation: a later change of the ocean or of the points' number is not
        // noticed.
        _isEnabled = OceanManager.Instance.IsOceanEnabled && data.sinkCheckPoints.Length > 0;
    }

    public void QuarterTick(float interval)
    {
        if (!_isEnabled || Config.Vehicle.basePawn is not BattleVehiclePawn pawn || pawn.IsRemoteControlled.Get())
            return;

        // One point above the surface is enough to start again from zero.
        _sinkTotalTime = IsUnder ? _sinkTotalTime + interval : 0;
        // The total stays at or above the limit while the wreck lies under water, so without this
        // check the death would be called again in later ticks.
        if (pawn.isDestroyed)
            return;

        if (_sinkTotalTime < _timeToSink)
        {
            if (_sinkTotalTime > 0 && pawn.IsPlayerControlled)
                InformationUtil.SendCenterInformation(LocalizationManager.Format("WaterDrownCountDown", MathF.Ceiling(_timeToSink - _sinkTotalTime)));
            return;
        }

        // A damaged boat sinks slowly, so the last hit counts however long ago it was.
        pawn.CreditLastHit(death: EDeadActionType.Drown);
        pawn.OnDeadActionCalled(EDeadActionType.Drown);
    }

    /// <summary>Called for a remote death without a killer: under water, the last attacker gets the kill.</summary>
    public void HandleToldEnd()
    {
        // Only the present position counts here, not the time, because QuarterTick does not add
        // any up for a remotely controlled pawn.
        if (_isEnabled && IsUnder)
            (Config.Vehicle.basePawn as BattleVehiclePawn)?.CreditLastHit();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isEnabled = false;
        // Otherwise the next use of this component would start with the time already spent under
        // water.
        _timeToSink = _sinkTotalTime = 0;
    }
}
