namespace Vantrel.Core;

/// <summary>The battle's clock, and a sign for moon gravity.</summary>
public sealed class GameModeMiscXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private int _appliedTotalSeconds = int.MinValue;

    public void QuarterTick(float interval)
    {
        // The settings can change the gravity during a battle.
        view.MoonGravityIndicator.IsVisible = GameDataManager.IsMoonGravity;

        // After the result, the clock stops at the length of the battle.
        if (GameModeManager.Instance is not { IsBattleResulted: false } modes || modes.GetGameMode() is not { } mode)
            return;

        int seconds = (int)mode.GetPassTime();
        if (seconds == _appliedTotalSeconds)
            return;

        _appliedTotalSeconds = seconds;
        view.TimerLabel.Text = $"{seconds / 60:00}:{seconds % 60:00}";
    }
}
