namespace Vantrel.Core.Data;

/// <summary>A part with the vehicle's drive: a finished hull or a running gear.</summary>
public interface ITrackHullData
{
    EGroundControlType GetGroundType();

    /// <summary>The drive's parameters for the part as it is placed. The result is a copy.</summary>
    TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, ITrackHullReference trackHullReference);
}
