namespace Vantrel.Core;

/// <summary>A broken track for a known time, as reported by another client. The vehicle cannot drive meanwhile.</summary>
public sealed class VehicleTrackDamagedBuff(float duration) : TimedIconBuff(duration)
{
    /// <summary>Property of the drive to which the buff was added. When the buff ends, an amphibious vehicle may use its other drive.</summary>
    private BuffProperty? _transmission;

    public override bool IsZeroBuff => true;
    public override Color IconColor => new(1, 0, 0);

    public void RefreshDuration(float seconds) => Duration = MaxDuration = seconds;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        _transmission = ((receiver as VehicleInitSystem)?.vehicleComponents.vehicleController as IVehicleTransmissionModule)?.TransmissionPowerBuffedCoff;
        _transmission?.AddBuff(this);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) => _transmission?.RemoveBuff(this);
}
