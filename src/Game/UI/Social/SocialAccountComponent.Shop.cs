/*
 * Lists token offers and exchanges tokens for them. LoadShop fills _offers, from which MakeOffer
 * and BindOffer build the rows; a click then leads through the confirmation of AskToBuy to Buy.
 * Buy judges success by the reply or, for code -1, by the day's spending, and finally reloads the
 * check-in status, which also holds the balance.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Token shop. Hidden until the server has answered.
public sealed partial class SocialAccountComponent
{
    private const int MaxOffers = 20;

    private readonly List<TokenShopItem> _offers = [];
    /// <summary>
    /// Set while an exchange is running, so that a second confirmed purchase is dropped instead of
    /// sent.
    /// </summary>
    private bool _isBuying;

    internal static string ExchangeErrorKey(int code) => code switch
    {
        TokenErrorCode.ExchangeItemInactive => "TokenShopUnavailable",
        TokenErrorCode.ExchangeInsufficientTokens => "TokenShopNotEnough",
        TokenErrorCode.ExchangeDailyLimitExceeded or TokenErrorCode.ExchangeMaxLimitExceeded => "TokenShopLimitReached",
        _ => "TokenOpFailed"
    };

    /// <summary>Formats a price with up to three decimals. The balance is rounded, but a price must not be.</summary>
    internal static string FormatCost(float tokens) => tokens.ToString("0.###", CultureInfo.InvariantCulture);

    /// <summary>
    /// Without an answer the shop stays as it was: hidden at first, or with the offers loaded
    /// earlier.
    /// </summary>
    private async Task LoadShop()
    {
        TokenShopItemsContent? content = await AccountManager.Instance.ListTokenShopItems(page: 1, MaxOffers);
        if (!IsAlive || content is null)
            return;

        _offers.Clear();
        _offers.AddRange(content.items);
        view.TokenShop.IsVisible = true;
        view.TokenShopEmptyLabel.IsVisible = _offers.Count == 0;
        view.TokenShopList.ShowRows(_offers.Count);
    }

    private Control MakeOffer()
    {
        Control row = ctrl.GetTemplate("tpl-shop-item")!.Clone();
        // Attached once per row, but rows are reused for other offers. The offer is therefore read
        // from Tag at the time of the click.
        row.Part<Button>("shop-item-buy").Click += (_, _) => AskToBuy((TokenShopItem)row.Tag!);
        return row;
    }

    private void BindOffer(Control row, int index)
    {
        TokenShopItem offer = _offers[index];
        row.Tag = offer;
        TextBlock text = row.Part<TextBlock>("shop-item-text");
        (text.Text, text.IsVisible) = (offer.description, offer.description.Length > 0);
        row.Part<TextBlock>("shop-item-name").Text = offer.name;
        row.Part<TextBlock>("shop-item-cost").Text = FormatCost(offer.tokenCost);
        row.Part<TextBlock>("shop-item-time").Text = offer.expireDurationInHours > 0
            ? LocalizationManager.Format("EventRewardExpireFmt", offer.expireDurationInHours)
            : LocalizationManager.Get("EventRewardPermanent");
    }

    /// <summary>Asks for confirmation before tokens are spent.</summary>
    private void AskToBuy(TokenShopItem offer) =>
        GameDialog.Ask(LocalizationManager.Format("TokenShopAskFmt", offer.name, FormatCost(offer.tokenCost)), () => Buy(offer).Forget("Buying with tokens"), AliveToken);

    private async Task Buy(TokenShopItem offer)
    {
        if (_isBuying)
            return;

        _isBuying = true;
        // Must be read before the exchange. If it was 1.5 and a fresh status says 2, the tokens
        // were spent although no reply came. Without a loaded status it is null, and the
        // comparison below is false.
        float? spentBefore = _status?.todayTokens?.totalSpend;
        (int code, TokenExchangeResult? result) = await AccountManager.Instance.ExchangeTokenItem(offer._id);
        bool isBought = result is { success: true };

        // Only the reply may have been lost. A player who is told to try again would then pay twice.
        if (code == -1 && await AccountManager.Instance.GetCheckInStatus() is { todayTokens: { } tokens })
            isBought = tokens.totalSpend > spentBefore;

        // Do not subscribe again: players buy an installed package once more to extend its time.
        bool isInstalled = AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Any(package => package.Metadata.guid == offer.modPackUid);
        // Comes before the check of IsAlive, so that a bought package is subscribed even if the
        // tab has gone meanwhile.
        if (isBought && !isInstalled)
            NetworkDelegateUtil.SubscribeModPackageDelegate?.Invoke(offer.modPackUid);
        if (!IsAlive)
            return;

        _isBuying = false;
        GameDialog.ShowToast(isBought
            ? LocalizationManager.Format(isInstalled ? "TokenShopInstalledFmt" : "TokenShopBoughtFmt", offer.name)
            : LocalizationManager.Get(ExchangeErrorKey(code)), 4000);
        await LoadCheckInStatus();
    }
}
