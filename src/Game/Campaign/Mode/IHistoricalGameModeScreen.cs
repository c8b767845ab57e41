namespace Vantrel.Core.GameMode;

/// <summary>The screen HISTORICAL_GAME_MODE. The mode opens it for one of two purposes, and closes it.</summary>
public interface IHistoricalGameModeScreen
{
    /// <summary>The player writes a campaign.</summary>
    void ShowEditor(HistoricalGameMode mode, FreeCameraInitSystem camera);

    /// <summary>The player's vehicle is lost, and others may be taken over.</summary>
    void ShowTakeover(HistoricalGameMode mode, FreeCameraInitSystem camera);
}
