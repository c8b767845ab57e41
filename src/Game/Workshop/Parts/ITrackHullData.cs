namespace Vantrel.Core.Data;

/// <summary>A part that drives a vehicle.</summary>
public interface ITrackHullData
{
    EGroundControlType GetGroundType();

    /// <summary>The drive's parameters for the part as it is placed. The result belongs to the caller.</summary>
    TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, ITrackHullReference trackHullReference);
}
