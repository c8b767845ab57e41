namespace Vantrel.Core;

/// <summary>Checks at the login whether the player may play now. This edition has no limits for minors, so the check always passes.</summary>
public sealed class AntiAddictionManager : IManager<AntiAddictionManager>
{
    public void ValidateFCM() => GameLog.Info(LogModule.Platform, "This edition does not limit playing time.");
}
