namespace Vantrel.Core.Data;

/// <summary>Values of a gun or turret that depends on modules of other parts.</summary>
public interface IConnectedModulesProperty
{
    /// <summary>The rules of those parts.</summary>
    string[] GetConnectedModules();

    void SetConnectedModules(string[] connectedModules);
}
