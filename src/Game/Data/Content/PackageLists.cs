namespace Vantrel.Core;

/// <summary>Packages that should be required on some systems. Has no effect.</summary>
[StoredName("ForceInstallPackageData")]
public sealed class ForceInstallPackageData : ToolBarScriptableObject
{
    public List<int> platforms = [];
    public List<ForceInstallPackage> forceInstallPackages = [];
}

public sealed class ForceInstallPackage
{
    public string comment = "";
    public string guid = "";
}

/// <summary>Packages that are always disabled.</summary>
[StoredName("ForceDisablePackageData")]
public sealed class ForceDisablePackageData : ToolBarScriptableObject
{
    public ForceDisablePackage[] forceDisablePackages = [];
}

public sealed class ForceDisablePackage
{
    public string comment = "";
    public string guid = "";
}
