namespace Vantrel.Core;

// Loads the next map when a mode has ended.
public sealed partial class MapDataManager
{
    /// <summary>Whether a mode has ended, and the next map is not loaded yet.</summary>
    public bool IsLeavingBattlefield { get; private set; }

    /// <summary>Loads the map with the battle's result if there is one to show, or else the garage, unless another mode has begun.</summary>
    /// <param name="onLoaded">Called when that map is loaded.</param>
    public void LoadBattleRewardMap(Action? onLoaded)
    {
        BaseInitSystem.CleanAllVehicles();
        Run().Forget("Leaving the battlefield");

        async Task Run()
        {
            IsLeavingBattlefield = true;
            try
            {
                await LeaveBattlefieldAsync(onLoaded);
            }
            finally
            {
                IsLeavingBattlefield = false;
            }
        }
    }

    private async Task LeaveBattlefieldAsync(Action? onLoaded)
    {
        // Two maps cannot be loaded at once, and the player may have left the battle while its map was still loading.
        await Frame.Until(() => !AssetBundleManager.IsLoadingScene, Object.Token);
        if (GameModeManager.HasActiveGameMode)
            return;

        if (CommonDataManager.Instance.GetMiscSetting().isSkipBattleResult == EToggleOption.opened)
            BattleRewardData.battleRewardQueue.Clear();
        if (BattleRewardData.battleRewardQueue.Count > 0 && BattleRewardMapData is { } stage && await AssetBundleManager.AsyncLoadScene(stage))
        {
            onLoaded?.Invoke();
            return;
        }

        BattleRewardData.battleRewardQueue.Clear();
        await GarageManager.Instance.AsyncEnterGarage();
        onLoaded?.Invoke();
    }
}
