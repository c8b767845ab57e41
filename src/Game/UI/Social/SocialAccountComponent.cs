/*
 * Shows the signed-in player's account and check-in card, and starts the loading of the token
 * shop. OnActivate creates the day boxes and hooks up the shop's rows; OnShown then requests the
 * data, or shows only a hint to a player who is not signed in. RefreshCheckInCard draws the card
 * from _status and _checkInBusy, so a change to either must be followed by a call to it. A session
 * change discards _status and runs OnShown again.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>Account tab: the player's account, daily check-in rewards, and the token shop.</summary>
public sealed partial class SocialAccountComponent : SocialPanelXmlComponent
{
    private const float FallbackTokenPerCheckIn = 0.1f;
    private const int DayBoxes = 7;

    /// <summary>
    /// Null until the first answer and after a session change; the check-in button is disabled
    /// then.
    /// </summary>
    private CheckInStatus? _status;
    private bool _checkInBusy;

    private float TokenPerCheckIn => _status?.config?.tokenPerCheckin ?? FallbackTokenPerCheckIn;
    private float Balance => _status?.todayTokens?.netTokens ?? 0;

    public override void OnActivate()
    {
        view.CheckInButton.Click += (_, _) => CheckIn().Forget("Checking in");
        for (int i = 0; i < DayBoxes; i++)
            ctrl.GetTemplate("tpl-checkin-day")!.CloneInto(view.CheckInStrip);
        view.TokenShopList.MakeRow = MakeOffer;
        view.TokenShopList.BindRow = BindOffer;
    }

    public override void BindL10n()
    {
        RefreshCheckInCard();
        view.TokenShopList.RefreshRows();
    }

    public override void OnShown()
    {
        AccountManager account = AccountManager.Instance;
        bool isSignedIn = account.IsAuthenticated.Get();
        (view.AccountLoginHint.IsVisible, view.AccountContent.IsVisible) = (!isSignedIn, isSignedIn);
        view.AccountLoginHintLabel.Text = LocalizationManager.Get(LKUtil.LogInToUse);
        if (!isSignedIn)
            return;

        view.AccountEmailLabel.Text = account.SessionEmail.Get();
        view.AccountNickLabel.Text = account.SessionDisplayName.Get();
        LoadCheckInStatus().Forget("Loading the check-ins");
        LoadShop().Forget("Loading the shop");
    }

    internal static string CheckInErrorKey(int code) => code switch
    {
        TokenErrorCode.CheckInAlreadyCheckedIn => "CheckInAlreadyDone",
        TokenErrorCode.CheckInTokenLimitReached => "CheckInTokenCapReached",
        _ => "TokenOpFailed"
    };

    /// <summary>
    /// Whole numbers have no decimals, others one rounded decimal: 3 gives "3", 2.34 gives "2.3"
    /// and 2.96 gives "3.0".
    /// </summary>
    internal static string FormatToken(float value) => value.ToString(value % 1 == 0 ? "0" : "0.0", CultureInfo.InvariantCulture);

    protected override void OnSessionChanged()
    {
        // LoadCheckInStatus keeps the old status if its request fails, so without this the
        // previous session's streak and balance could stay on the card.
        _status = null;
        OnShown();
    }

    private async Task LoadCheckInStatus()
    {
        CheckInStatus? status = await AccountManager.Instance.GetCheckInStatus();
        if (!IsAlive)
            return;

        if (status is null)
            AccountManager.ShowNoResponse();
        // After a failed request the last known status remains, so the card does not drop to zero.
        _status = status ?? _status;
        RefreshCheckInCard();
    }

    private void RefreshCheckInCard()
    {
        int days = _status?.consecutiveDays ?? 0;
        bool isOpen = _status is not { hasCheckedInToday: true };
        view.CheckInStreakLabel.Text = LocalizationManager.Format("CheckInStreakFmt", days);
        view.CheckInBalanceLabel.Text = FormatToken(Balance);
        for (int i = 0; i < view.CheckInStrip.Children.Count; i++)
        {
            Control day = view.CheckInStrip.Children[i];
            Control box = Find<Control>(day, "sp-checkin-box");
            box.Classes.Set("sp-checkin-box-done", i < days);
            // With a streak of 3 and no check-in today, boxes 0 to 2 are done and box 3 is
            // today's. After the check-in the streak is 4: boxes 0 to 3 are done and none is
            // today's. From 7 on, all boxes are done.
            box.Classes.Set("sp-checkin-box-today", i == days && isOpen);
            Find<TextBlock>(day, "sp-checkin-box-reward").Text = $"+{FormatToken(TokenPerCheckIn)}";
            Find<TextBlock>(day, "sp-checkin-day").Text = $"D{i + 1}";
        }

        view.CheckInButton.Content = LocalizationManager.Get(isOpen ? "CheckInNow" : "CheckInDoneToday");
        view.CheckInButton.IsEnabled = _status is not null && isOpen && !_checkInBusy;
    }

    private static T Find<T>(Control day, string withClass) where T : Control =>
        day.GetSelfAndLogicalDescendants().OfType<T>().First(element => element.Classes.Contains(withClass));

    private async Task CheckIn()
    {
        if (_checkInBusy || _status is null or { hasCheckedInToday: true })
            return;

        // A reload or a session change may replace _status during the request. The result is
        // written to the object it was asked for, not to a newer one.
        CheckInStatus asked = _status;
        _checkInBusy = true;
        RefreshCheckInCard();
        (int code, CheckInResult? result) = await AccountManager.Instance.DoCheckIn();
        if (!IsAlive)
            return;

        _checkInBusy = false;
        if (result is not { success: true })
        {
            GameDialog.ShowToast(LocalizationManager.Get(CheckInErrorKey(code)));
            // A refusal can mean that the card is out of date, for example after a check-in
            // elsewhere, so the status is fetched again.
            await LoadCheckInStatus();
            return;
        }

        float reward = TokenPerCheckIn;
        (asked.hasCheckedInToday, asked.consecutiveDays) = (true, result.consecutiveDays);
        if (asked.todayTokens is { } tokens)
            tokens.netTokens = result.netTokens;

        GameDialog.ShowToast(LocalizationManager.Format("CheckInSuccessFmt", FormatToken(reward)));
        RefreshCheckInCard();
    }
}
