namespace Vantrel.Core;

/// <summary>Packages without which the game does not start on some systems.</summary>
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

/// <summary>Packages that stay off.</summary>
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
