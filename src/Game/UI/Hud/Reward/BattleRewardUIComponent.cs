/*
 * Takes the queued battle rewards one at a time and writes each into the view. Activation and
 * every click on the next button run RefreshNextBattleReward, which dequeues a reward, fills the
 * texts and announces it with an event so that others can react. When the queue is empty, the same
 * method starts entering the garage instead. The amounts of income are written separately, because
 * they can change while the reward is on the screen.
 */
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Shows the rewards of a battle one after another, and then opens the garage.</summary>
public sealed class BattleRewardUIComponent : CanvasChildComponent
{
    private BattleRewardData? _battleReward;
    private bool _isDetail;
    /// <summary>
    /// Length of the queue on activation, and the total in the progress display. It has to be read
    /// before the first reward is dequeued.
    /// </summary>
    private int _maxCount;

    private static Queue<BattleRewardData> PendingRewards => BattleRewardData.battleRewardQueue;
    private static MiscSetting Settings => CommonDataManager.Instance.GetMiscSetting();
    private BattleRewardPanel_UIViewResource View => (BattleRewardPanel_UIViewResource)RootUI.ViewResource;

    public override void OnActivate()
    {
        _maxCount = PendingRewards.Count;
        View.displayModule.SetQuietly(Settings.isDisplayDamagedModule.ToBool());
        RefreshNextBattleReward();
        AdManager.ShowInterstitial();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        View.displayModule.Changed += OnDisplayModuleChanged;
        View.next.Click += OnNextClicked;
        View.incomeDetail.Click += OnIncomeDetailClicked;
        Listen<GameModeLoadingVehicleEvent>(OnHandleLoadingVehicle);
    }

    private static string FormatNumber(int value) => LocalizationManager.Number(value);

    private void RefreshNextBattleReward()
    {
        // Checked on every call. Clearing the queue makes the TryDequeue below fail, so skipping
        // results takes the same way to the garage as running out of rewards.
        if (Settings.isSkipBattleResult.ToBool())
            PendingRewards.Clear();
        if (!PendingRewards.TryDequeue(out BattleRewardData? reward))
        {
            // Entering the garage isn't awaited. The return leaves the last reward in the view
            // meanwhile.
            GarageManager.Instance.AsyncEnterGarage().Forget("Entering the garage");
            return;
        }

        ShowReward(reward);
        // The current reward has left the queue already, so it counts as shown: of 3 rewards, the
        // first leaves 2, which gives "1/3" and a progress of 0.33. The cast to double keeps the
        // division from rounding down to 0.
        int shown = _maxCount - PendingRewards.Count;
        View.loadingProgress.Value = (double)shown / _maxCount;
        View.count.Text = $"{shown}/{_maxCount}";
        View.deeds.IsVisible = reward.battleResult is not WaveDefenceMissionResult;   // the prize for a run of waves is only money
        View.displayModule.IsVisible = reward.temporarilyResult.HasModules;
        View.vehicleName.Text = reward.temporarilyResult.vehicleInfo?.GetDisplayName() ?? "";
        View.mapName.Text = reward.temporarilyResult.mapData?.GetDisplayName() ?? "";
        View.battleTime.Text = reward.battleResult.txtStartDate;
        View.damage.Text = FormatNumber(reward.damage);
        View.blockDamage.Text = FormatNumber(reward.blockDamage);
        View.destroyVehicle.Text = FormatNumber(reward.destroyCount);
        View.hit.Text = FormatNumber(reward.hitCount);
        RefreshIncome();

        VtrEventManager.DispatchEvent(new BattleRewardSpawnVehicleEvent { Data = reward });
    }

    /// <summary>Sets the reward to show, and listens for changes of its amounts.</summary>
    private void ShowReward(BattleRewardData? reward)
    {
        // Without this, each reward shown before would go on triggering a refresh of the income of
        // the current one.
        if (_battleReward is not null)
            StopListening(_battleReward.onRewardAuthed, RefreshIncome);
        _battleReward = reward;
        Listen(reward?.onRewardAuthed, RefreshIncome);
    }

    private void RefreshIncome()
    {
        // No reward has been shown yet, so there are no amounts to write.
        if (_battleReward is not { } reward)
            return;

        View.coin.Text = FormatNumber(reward.coin);
        View.exp.Text = FormatNumber(reward.exp);
        View.rawCoin.Text = FormatNumber(reward.rawCoin);
        // Costs are stored as positive amounts and shown as deductions: a repair for 500 is passed
        // on as -500.
        View.repair.Text = FormatNumber(-reward.repairCost);
        View.ammunition.Text = FormatNumber(-reward.totalBulletCost);
    }

    private void OnIncomeDetailClicked(object? sender, RoutedEventArgs e)
    {
        // The state belongs to the screen, not to a reward, so opened details stay open when the
        // next reward appears.
        _isDetail = !_isDetail;
        View.detailData.IsVisible = _isDetail;
        View.incomeDetail.Classes.Set("g-selected", _isDetail);
    }

    private void OnNextClicked(object? sender, RoutedEventArgs e) => RefreshNextBattleReward();

    private void OnHandleLoadingVehicle(GameModeLoadingVehicleEvent loading)
    {
        // The event reports both the start and the end of loading; the panel animates only at the
        // end, when IsLoading is false.
        if (!loading.IsLoading)
            UiAnimation.Play(View.pixelMatch, "In");
    }

    private static void OnDisplayModuleChanged(bool isOn)
    {
        // The setting is stored before the event goes out, so a receiver that reads the setting
        // finds the new value.
        Settings.isDisplayDamagedModule = isOn.ToOption();
        CommonDataManager.Instance.SaveStorage();
        VtrEventManager.DispatchEvent(new BattleRewardModuleToggleEvent { State = isOn });
    }
}
