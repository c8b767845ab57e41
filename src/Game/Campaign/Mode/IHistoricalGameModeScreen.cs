namespace Vantrel.Core.GameMode;

/// <summary>The screen HISTORICAL_GAME_MODE. The mode opens it either as editor or for taking over vehicles, and closes it.</summary>
public interface IHistoricalGameModeScreen
{
    /// <summary>Shows the campaign editor.</summary>
    void ShowEditor(HistoricalGameMode mode, FreeCameraInitSystem camera);

    /// <summary>Shows the vehicles that can be taken over after the player's loss.</summary>
    void ShowTakeover(HistoricalGameMode mode, FreeCameraInitSystem camera);
}
