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

    /// <summary>False for finished hulls, which do not define the vehicle's mass.</summary>
    bool TryGetMass(out int mass);
}
