using Vantrel.Core.GameMode;
using Vantrel.Core;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.Campaign;

internal static class CampaignSteps
{
    /// <summary>Chooses the map, and waits until its campaign can be written.</summary>
    public static void EnterEditor(this HeadlessGame game, HistoricalGameMode mode, string map)
    {
        mode.CurCampaign.Get().mapGuid = map;
        mode.LoadCampaign(mode.CurCampaign.Get());
        game.Click(game.OpenForm(mode).ConfirmButton);
        game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor && BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 60);
        game.Run(0.5f);
    }

    /// <summary>Starts the battle from the editor, and waits until both sides are on the field.</summary>
    public static void StartBattle(this HeadlessGame game, HistoricalGameMode mode)
    {
        mode.StartBattleFromCampaignEditor();
        game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 10);
        game.Deploy();
        game.RunUntil(static () => BattleSteps.Players.Count > 1 && BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 60);
    }
}
