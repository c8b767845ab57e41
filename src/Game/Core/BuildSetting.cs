namespace Vantrel.Core;

/// <summary>Settings that are chosen when the game is compiled. <c>BuildSettings.props</c> lists their names and defaults.</summary>
public static class BuildSetting
{
    public static string Get(string name) => AppContext.GetData("Tarnhold." + name) as string ??
        throw new InvalidOperationException($"This build has no setting '{name}'. Please install the game again.");
}
