namespace Vantrel.Core.Data;

/// <summary>Values of a part with a drive: a finished hull or a generated running gear.</summary>
public interface ITrackHullProperty
{
    FloatToggleableProperty GetEngineTorque();
    FloatToggleableProperty GetReversingEngineTorque();
    FloatToggleableProperty GetBrakeTorque();
    FloatToggleableProperty GetMaxSpeed();
    FloatToggleableProperty GetMinSpeed();
    FloatToggleableProperty GetSteerTorque();
    FloatToggleableProperty GetMaxAngularVelocity();

    /// <summary>False if these values do not set the vehicle's mass, as with all finished hulls.</summary>
    bool TryGetMass(out int mass);
}
