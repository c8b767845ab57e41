namespace Vantrel.Core.Data;

/// <summary>Values of whatever drives a vehicle: a finished hull or a generated chassis.</summary>
public interface ITrackHullProperty
{
    FloatToggleableProperty GetEngineTorque();
    FloatToggleableProperty GetReversingEngineTorque();
    FloatToggleableProperty GetBrakeTorque();
    FloatToggleableProperty GetMaxSpeed();
    FloatToggleableProperty GetMinSpeed();
    FloatToggleableProperty GetSteerTorque();
    FloatToggleableProperty GetMaxAngularVelocity();

    /// <summary>Only a chassis knows how heavy the vehicle is.</summary>
    bool TryGetMass(out int mass);
}
