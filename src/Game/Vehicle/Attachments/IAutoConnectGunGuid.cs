namespace Vantrel.Core;

/// <summary>An attachment that belongs to the gun on whose marker it sits, and is told which one that is.</summary>
public interface IAutoConnectGunGuid
{
    void SetGunGuid(string guid);
}
