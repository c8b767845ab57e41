namespace Vantrel.Core;

/// <summary>What whoever builds the game may choose. <c>BuildSettings.props</c> lists the names with their usual values.</summary>
public static class BuildSetting
{
    public static string Get(string name) => AppContext.GetData("Tarnhold." + name) as string ??
        throw new InvalidOperationException($"This build has no setting '{name}'. Please install the game again.");
}
