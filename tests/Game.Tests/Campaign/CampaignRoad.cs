/*
 * Takes a headless game to the campaign editor: it sets the map in the mode's campaign, loads
 * that, confirms the form and runs the game until the stage is Editor.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.Campaign;

internal static class CampaignRoad
{
    /// <summary>Chooses the map, and waits until its campaign can be written.</summary>
    public static void EnterEditor(this HeadlessGame game, HistoricalGameMode mode, string map)
    {
        mode.CurCampaign.Get().mapGuid = map;
        mode.LoadCampaign(mode.CurCampaign.Get());
        game.Click(game.OpenForm(mode).ConfirmButton);
        game.RunUntil(() => mode.CurStage.Get() == HistoricalGameModeStage.Editor, atMostSeconds: 60);
        game.Run(0.5f);
    }
}
