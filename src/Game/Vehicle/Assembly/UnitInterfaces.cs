namespace Vantrel.Core;

/// <summary>A part of a unit that can take over changed data while the unit lives.</summary>
public interface IDynamicDataPatchable
{
    void OnDynamicDataPatch();
}

/// <summary>Something with a number that battles and records know it by.</summary>
public interface IIndex
{
    void SetIndex(long index);
    long GetIndex();
}

/// <summary>Somebody whom smoke can hide.</summary>
public interface ISmokeHiddenAgent
{
    /// <summary>The clouds that it stands in, and how thick they are there.</summary>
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

/// <summary>A unit that looks different while its player sits in it.</summary>
public interface IPlayerViewPresentationTarget
{
    ThermalVisionProfile? PlayerThermalVisionProfile { get; }
    void ApplyPlayerViewPresentation(PlayerViewPresentationState state);
    void ResetPlayerViewPresentation();
}

/// <summary>Which sides of the own vehicle the player's camera may see.</summary>
public readonly struct PlayerViewPresentationState(bool exteriorVisible, bool interiorAllowed)
{
    public static readonly PlayerViewPresentationState Default = new(exteriorVisible: true, interiorAllowed: true);

    public readonly bool ExteriorVisible = exteriorVisible;
    public readonly bool InteriorAllowed = interiorAllowed;
}
