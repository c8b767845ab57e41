namespace Vantrel.Core;

public enum EFlightRadarType { PulseOnly = 0, PulseDoppler = 1, PulseDopplerAdvanced = 2 }

/// <summary>Parameters of an aircraft's radar.</summary>
public sealed class FlightRadarData : IRadarData
{
    public EFlightRadarType radarType;

    /// <summary>Fraction by which the radar is less likely to detect targets below it in pulse mode.</summary>
    public float lookDownPenalty = 0.8f;

    public FlightRadarData()
    {
        maxDetectionRange = 80000;
        (searchAzimuthHalfAngle, searchElevationHalfAngle, scanRate) = (60, 5, 80);
        acmMaxRange = 10000;
        displayRanges = [10000, 20000, 40000, 80000];
        (twsMaxTracks, pdMinDetectableSpeed, irstDetectionRange) = (8, 60, 20000);
        chaffCount = 30;
    }

    public override bool CanUsePD => hasRadar && radarType > EFlightRadarType.PulseOnly;
    public override bool CanUseTWS => hasRadar && radarType > EFlightRadarType.PulseDoppler;
}
