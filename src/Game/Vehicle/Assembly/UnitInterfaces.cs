namespace Vantrel.Core;

/// <summary>A unit, or a part of one, that can apply changed data while the unit lives.</summary>
public interface IDynamicDataPatchable
{
    void OnDynamicDataPatch();
}

/// <summary>An object with an index, which identifies it in battles and records.</summary>
public interface IIndex
{
    void SetIndex(long index);
    long GetIndex();
}

/// <summary>A unit that smoke can hide.</summary>
public interface ISmokeHiddenAgent
{
    /// <summary>The smoke clouds around the unit, with their density at its position.</summary>
    Dictionary<ISmokeAreaComponent, float> SmokeIntensities { get; set; }
    bool IsAlive { get; }
    Vector3 GetPlayerPosition();
}

/// <summary>A cloud of smoke on the battlefield.</summary>
public interface ISmokeAreaComponent
{
    Transform SmokeTransform { get; }
    void SetSmoke(float time, float duration, float scale);
}

/// <summary>A unit that can look different through its own camera.</summary>
public interface IPlayerViewPresentationTarget
{
    ThermalVisionProfile? PlayerThermalVisionProfile { get; }
    void ApplyPlayerViewPresentation(PlayerViewPresentationState state);
    void ResetPlayerViewPresentation();
}

/// <summary>Whether the exterior and the interior of a vehicle may be shown.</summary>
public readonly struct PlayerViewPresentationState(bool exteriorVisible, bool interiorAllowed)
{
    public static readonly PlayerViewPresentationState Default = new(exteriorVisible: true, interiorAllowed: true);

    public readonly bool ExteriorVisible = exteriorVisible;
    public readonly bool InteriorAllowed = interiorAllowed;
}
