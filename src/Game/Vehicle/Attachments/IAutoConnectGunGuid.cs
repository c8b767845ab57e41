namespace Vantrel.Core;

/// <summary>An attachment that belongs to the gun on which it sits, and is given that gun's guid.</summary>
public interface IAutoConnectGunGuid
{
    void SetGunGuid(string guid);
}
