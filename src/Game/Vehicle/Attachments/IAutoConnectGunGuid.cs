namespace Vantrel.Core;

/// <summary>An attachment that is given the guid of the gun on which it sits.</summary>
public interface IAutoConnectGunGuid
{
    void SetGunGuid(string guid);
}
