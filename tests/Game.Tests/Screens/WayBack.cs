using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Tests.UI.Framework;

/// <summary>Steps from a battle that has been left, past its rewards, to the garage.</summary>
internal static class WayBack
{
    private const float LoadTimeout = 60;

    /// <summary>Waits until the reward screen can be seen.</summary>
    public static BattleRewardPanel_UIViewResource WaitForReward(this HeadlessGame game)
    {
        game.RunUntil(() => IsRewardReady(game), LoadTimeout);
        return RewardOf(game);
    }

    /// <summary>Clicks through the rewards, if there are any, and waits for the garage.</summary>
    /// <returns>The number of rewards.</returns>
    public static int GoOnToGarage(this HeadlessGame game)
    {
        for (int rewards = 0; ; rewards++)
        {
            game.RunUntil(() => GarageManager.Instance.inGarage.Get()
                ? UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL) && !IsCovered(game)
                : IsRewardReady(game), LoadTimeout);
            if (GarageManager.Instance.inGarage.Get())
                return rewards;

            int waiting = BattleRewardData.battleRewardQueue.Count;
            game.Click(RewardOf(game).next);
            game.RunUntil(() => BattleRewardData.battleRewardQueue.Count < waiting || GarageManager.Instance.inGarage.Get(), atMostSeconds: 1);
        }
    }

    private static bool IsRewardReady(HeadlessGame game) => game.IsOpen<BattleRewardUICtrl>() && !IsCovered(game);

    /// <summary>Whether a loading screen covers the element that the player would click, or is about to.</summary>
    private static bool IsCovered(HeadlessGame game) => AssetBundleManager.IsLoadingScene ||
        UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOADING_PANEL) || game.View<GameMainOverlay_ViewBinding>().LoadingMask.IsVisible;

    private static BattleRewardPanel_UIViewResource RewardOf(HeadlessGame game) => (BattleRewardPanel_UIViewResource)game.Screen<BattleRewardUICtrl>().ViewResource;
}
