namespace Vantrel.Core;

/// <summary>Off; searching; locked on one target; locking the first that comes before it; searching while it follows several.</summary>
public enum ERadarWorkMode { Off = 0, SRC = 1, TRK = 2, ACM = 3, TWS = 4 }

/// <summary>Plain pulses; pulses sorted by the Doppler effect; heat.</summary>
public enum ERadarSignalMode { Pulse = 0, PD = 1, IRST = 2 }

public enum ERWRThreatType { Search = 0, Lock = 1, Missile = 2 }

/// <summary>A blip on the scope, as it was when the beam last passed. Degrees, metres and seconds.</summary>
public sealed class RadarContact
{
    /// <summary>Null for chaff.</summary>
    public BaseInitSystem? target;
    /// <summary>To the right of the radar's nose, and from the world's Z towards X.</summary>
    public float azimuth;
    public float worldAzimuth;
    public float elevation;
    public float distance;
    /// <summary>Positive when it moves away.</summary>
    public float radialSpeed;
    /// <summary>0 when it comes straight at the radar, 180 when it flees; -1 if it hardly moves.</summary>
    public float aspect = -1;
    public float lastDetectedTime;
    /// <summary>From 0 to 1.</summary>
    public float signalStrength;
    /// <summary>It is locked; followed while searching; chosen for the next lock.</summary>
    public bool isTracked;
    public bool isTWSTracked;
    public bool isPDT;
    public bool isChaffBlip;
}

/// <summary>Somebody's radar has looked at this unit.</summary>
public sealed class RWRThreat
{
    /// <summary>Towards that radar, of length 1.</summary>
    public Vector3 direction;
    public ERWRThreatType threatType;
    public BaseInitSystem? source;
    public float timestamp;
}
