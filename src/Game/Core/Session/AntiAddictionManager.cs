namespace Vantrel.Core;

/// <summary>Asked after every login whether the player may play now. This edition has no limits for minors, so everybody may.</summary>
public sealed class AntiAddictionManager : IManager<AntiAddictionManager>
{
    public void ValidateFCM() => GameLog.Info(LogModule.Platform, "This edition does not limit playing time.");
}
