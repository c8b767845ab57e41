namespace Vantrel.Core.Data;

/// <summary>Values of a gun or turret, which can depend on modules of other parts.</summary>
public interface IConnectedModulesProperty
{
    /// <summary>GUIDs of the rules of the parts whose modules the weapon depends on.</summary>
    string[] GetConnectedModules();

    void SetConnectedModules(string[] connectedModules);
}
