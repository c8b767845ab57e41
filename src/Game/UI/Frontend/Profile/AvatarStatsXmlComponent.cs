/*
 * Fetches the player's totals, daily activity and weekly vehicles, and draws them. Load runs on
 * activation and when the session changes; without a login it shows only the hint. Otherwise it
 * starts three separate requests, so a slow or failed one does not hold up the others. Each checks
 * IsAlive after its await, because the page may be gone when the answer arrives.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Statistics of the player's account: totals, and charts of battles per day.</summary>
public sealed class AvatarStatsXmlComponent : AvatarXmlComponent
{
    /// <summary>
    /// The heatmap shows 52 full weeks plus the current one, so 53 columns. MonthLabelWeeks is the
    /// smallest distance, in columns, between two month labels.
    /// </summary>
    private const int BAR_CHART_DAYS = 14, HEATMAP_WEEKS = 52, MonthLabelWeeks = 3;

    /// <summary>Number of battles per day that the colours are scaled to. The strongest begins above three quarters of it.</summary>
    private const int ACTIVITY_COLOR_SCALE = 20;
    /// <summary>
    /// Keeps a day with few battles visible: at a peak of 20, one battle would give a height of 5
    /// and is raised to 6.
    /// </summary>
    private const float BAR_MIN_PERCENT = 6;

    public override void OnActivate() => Load();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(AccountManager.Instance.SessionRevision, (_, _) => Load());
    }

    private void Load()
    {
        bool isSignedIn = AccountManager.IsHttpLoginSucceed;
        view.StatsContentContainer.IsVisible = isSignedIn;
        view.StatsLoginHintLabel.IsVisible = !isSignedIn;
        view.StatsLoginHintLabel.Text = LocalizationManager.Get(LKUtil.LogInToUse);
        if (!isSignedIn)
            return;

        FetchAndDisplayStats().Forget("The player's statistics");
        FetchAndDisplayActivity().Forget("The player's activity");
        FetchAndDisplayWeekly().Forget("The player's week");
    }

    /// <summary>Colour level of a count, from 0 for none to 4.</summary>
    internal static int GetHeatmapLevel(int count, int scale) =>
        count == 0 || scale == 0 ? 0 : ((float)count / scale) switch { <= 0.25f => 1, <= 0.5f => 2, <= 0.75f => 3, _ => 4 };

    /// <summary>
    /// Less than 1 ms gives "-", half an hour "30m", and 90 minutes are shown as hours with one
    /// decimal. The unit is chosen before rounding, so 59.6 minutes gives "60m".
    /// </summary>
    internal static string FormatDuration(long ms)
    {
        double minutes = ms / 60_000.0;
        return ms < 1 ? "-" : minutes < 60 ? $"{minutes:F0}m" : $"{minutes / 60:F1}h";
    }

    private async Task FetchAndDisplayStats()
    {
        BattleStatsSummaryContent? all = await AccountManager.Instance.GetBattleStatsSummary();
        if (!IsAlive)
            return;

        // Only this request tells the player that the server did not answer; the other two return
        // silently, so one failure does not bring up three messages.
        if (all is null)
        {
            GameLog.Error(LogModule.UI, "Failed to fetch battle stats from server.");
            AccountManager.ShowNoResponse();
            return;
        }

        view.StatsBattlesValueLabel.Text = LocalizationManager.Number(all.matches);
        view.StatsSortiesValueLabel.Text = LocalizationManager.Number(all.battles);
        // Wins are divided by matches, but kills and damage by battles. For example, 30 wins in 40
        // matches give 75.0%.
        view.StatsWinRateValueLabel.Text = $"{Share(all.wins * 100f, all.matches):F1}%";
        view.StatsWinStreakValueLabel.Text = LocalizationManager.Number(all.maxWinStreak);
        view.StatsPlaytimeValueLabel.Text = $"{all.totalPlaytimeMs / 3_600_000.0:F1}h";
        view.StatsKillsValueLabel.Text = LocalizationManager.Number(all.totalKills);
        view.StatsAvgKillsValueLabel.Text = $"{Share(all.totalKills, all.battles):F1}";
        view.StatsDamageValueLabel.Text = LocalizationManager.Number(all.totalDamage);
        view.StatsAvgDamageValueLabel.Text = LocalizationManager.Number(Share(all.totalDamage, all.battles));
        view.StatsBlockedDamageValueLabel.Text = LocalizationManager.Number(all.totalBlockedDamage);

        // A new account has a count of 0, and dividing by it would give NaN or infinity.
        static float Share(float sum, int count) => count < 1 ? 0 : sum / count;
    }

    private async Task FetchAndDisplayActivity()
    {
        if (await AccountManager.Instance.GetDailyActivity() is not { } activity || !IsAlive)
            return;

        // The days are counted in UTC, and both charts get the same date, so they agree even
        // around midnight.
        DateOnly today = DateOnly.FromDateTime(DateTime.UtcNow);
        BuildBarChart(activity.days, today);
        BuildHeatmap(activity.days, today);
    }

    /// <summary>
    /// The offsets run from -13 to 0, so the oldest day comes first and today last. Days without an
    /// entry count as 0.
    /// </summary>
    private void BuildBarChart(Dictionary<string, int> days, DateOnly today)
    {
        (DateOnly Day, int Count)[] recent = [.. Enumerable.Range(1 - BAR_CHART_DAYS, BAR_CHART_DAYS).Select(offset => today.AddDays(offset)).Select(day => (day, CountOf(days, day)))];
        // The peak is at least 20, so a quiet fortnight does not look busy: a best day of 5
        // battles reaches 25, not 100. A best day of 40 reaches 100, and the others shrink in
        // proportion. The colours keep the fixed scale.
        int peak = Math.Max(ACTIVITY_COLOR_SCALE, recent.Max(static day => day.Count));
        view.StatsBarChartContainer.Children.Clear();
        foreach ((DateOnly day, int count) in recent)
        {
            Control column = ctrl.GetTemplate("tpl-activity-bar-item")!.CloneInto(view.StatsBarChartContainer);
            var bar = column.Part<Border>("activity-bar");
            bar.Classes.Add($"ap-lv{GetHeatmapLevel(count, ACTIVITY_COLOR_SCALE)}");
            // A day without battles keeps the bar height of the template.
            if (count > 0)
                bar.Height = Math.Max(count * 100f / peak, BAR_MIN_PERCENT);
            column.Part<TextBlock>("activity-date").Text = day.ToString("MM/dd", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Builds a column for each week, from Sunday at the top to Saturday. The column of this week ends with today.</summary>
    private void BuildHeatmap(Dictionary<string, int> days, DateOnly today)
    {
        view.StatsHeatmapContainer.Children.Clear();
        // These values let the first column have a label: no month is 0, and the required distance
        // already counts as reached.
        int lastMonth = 0, sinceLabel = MonthLabelWeeks;
        // DayOfWeek is 0 on Sunday, so the subtraction goes back to this week's Sunday and then 52
        // weeks further. On a Wednesday that is 3 + 364 = 367 days.
        for (DateOnly week = today.AddDays(-(int)today.DayOfWeek - HEATMAP_WEEKS * 7); week <= today; week = week.AddDays(7))
        {
            Control column = ctrl.GetTemplate("tpl-heatmap-column")!.CloneInto(view.StatsHeatmapContainer);
            for (int i = 0; i < 7; i++)
            {
                var cell = column.Part<Border>($"heatmap-cell-{i}");
                DateOnly day = week.AddDays(i);
                cell.IsVisible = day <= today;
                cell.Classes.Add($"ap-lv{GetHeatmapLevel(CountOf(days, day), ACTIVITY_COLOR_SCALE)}");
            }

            // Skip the label of a month that is too close to the last one. The first month may have only a few days left.
            if (week.Month != lastMonth && sinceLabel >= MonthLabelWeeks)
            {
                column.Part<TextBlock>("heatmap-month").Text = week.ToString("yy/MM", CultureInfo.InvariantCulture);
                sinceLabel = 0;
            }

            // Updated even if the label was skipped; otherwise a skipped month would get its label
            // late, in the middle of the month. If March is labelled in the first column and April
            // begins in the second, April stays without a label and May gets the next one.
            lastMonth = week.Month;
            sinceLabel++;
        }
    }

    private async Task FetchAndDisplayWeekly()
    {
        // Without an answer, a player entry or any vehicles, the section stays as it is.
        if (await AccountManager.Instance.GetMyWeeklyRank() is not { player: { topVehicles.Count: > 0 } me } week || !IsAlive)
            return;

        view.WeeklySection.IsVisible = true;
        view.WeeklyMetaLabel.Text = $"{LocalizationManager.Label(LocalizationManager.Get("ProfilePlaytime"), FormatDuration(me.totalDurationMs))}   #{LocalizationManager.Number(me.rank)} / {LocalizationManager.Number(week.totalRanked)}";
        view.WeeklyVehicleContainer.Children.Clear();
        foreach (WeeklyTopVehicleEntry entry in me.topVehicles)
        {
            VehicleInfo? vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.vehicleGuid, checkKey: true);
            Control row = ctrl.GetTemplate("tpl-weekly-vehicle-item")!.CloneInto(view.WeeklyVehicleContainer);
            // The game's own name comes first, then the name sent by the server, and the GUID if
            // that is empty, so that vehicles unknown to this installation still get a text.
            row.Part<TextBlock>("weekly-name").Text = vehicle?.GetDisplayName() ?? (entry.displayName.Length > 0 ? entry.displayName : entry.vehicleGuid);
            row.Part<TextBlock>("weekly-duration").Text = FormatDuration(entry.durationMs);
            ApplyVehicleFlag(row.Part<Icon>("weekly-flag"), vehicle);
        }
    }

    /// <summary>
    /// The keys are dates such as "2024-03-09". The invariant culture is needed because some
    /// cultures use another calendar, whose years would not match any key.
    /// </summary>
    private static int CountOf(Dictionary<string, int> days, DateOnly day) => days.GetValueOrDefault(day.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
}
