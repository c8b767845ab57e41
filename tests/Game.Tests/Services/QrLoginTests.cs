/*
 * Drives the QR tab of the login panel against a server that answers from the field _status. The
 * constructor starts the server, points the game at it, opens the panel and clicks the tab, in
 * this order, since the game needs the address. A test then changes _status, and Wait runs the
 * game until the card shows what the next answer brought.
 */
using Microsoft.AspNetCore.Http;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Services;

/// <summary>Signing in by QR code, against a scripted server.</summary>
public sealed class QrLoginTests : IDisposable
{
    private readonly ScriptedServer _server;
    private readonly IDisposable _address;
    private readonly HeadlessGame _game;
    /// <summary>
    /// Read anew for each answer, so a change takes effect the next time the game asks.
    /// </summary>
    private string _status = "pending";

    public QrLoginTests()
    {
        // The clock of this device runs an hour ahead.
        long expiresAt = DateTimeOffset.UtcNow.AddMinutes(3 - 60).ToUnixTimeMilliseconds();
        // The expiry is 3 - 60 = -57 minutes from now, as a server with the right time would send
        // it to this device. A countdown that compared it with the local clock would be over at
        // once.
        _server = new ScriptedServer(request => request.Response.WriteAsync(request.Request.Path.Value!.EndsWith("create")
            ? $$$"""{"state":true,"content":{"qrToken":"word","expiresAt":{{{expiresAt}}}}}"""
            : $$$"""{"state":true,"content":{"status":"{{{_status}}}","nickName":"Ana","emailMasked":"a***@home"}}"""));
        _address = _server.ForTheGame();
        _game = SampleScreens.Start();
        SceneObject managers = Scene.Create("More managers");
        managers.Add<LocalizationManager>().Initialize(ELangOption.en);
        managers.Add<AccountManager>();
        managers.Add<DBManager>();
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOGIN_PANEL);
        _game.Run(0.1f);
        _game.Click(Card.QrTab);
    }

    /// <summary>
    /// Looked up on each use, from the login panel that is open.
    /// </summary>
    private static LoginCard_ViewBinding Card => ((LoginPanelCtrl)PlayerHands.Part<LoginPanelCommonComponent>().RootUI).AuthView;

    public void Dispose()
    {
        _game.Dispose();
        _address.Dispose();
        _server.Dispose();
        TokenStorage.ClearAll();
    }

    [Theory]
    [InlineData("rejected", "X")]
    [InlineData("EXPIRED", "!")]
    [InlineData("not-found", "!")]
    public void What_ends_a_picture_is_told_and_another_one_can_be_had(string end, string sign)
    {
        // The name and the masked address appear before the player has confirmed.
        _status = "scanned";
        Wait(() => Card.ScannedNickLabel.IsVisible);
        Assert.Equal("Ana  a***@home", Card.ScannedNickLabel.Text);

        _status = end;
        Wait(() => Card.RefreshButton.IsVisible);
        Assert.Equal((sign, false), (Card.QrTerminalIcon.Text, Card.CountdownLabel.IsVisible));

        // Must come before the click: with the old status, the new picture would end as soon as
        // the game asks again.
        _status = "pending";
        _game.Click(Card.RefreshButton);
        Assert.False(Card.QrTerminalOverlay.IsVisible);
    }

    [Fact]
    public void A_yes_without_tokens_signs_nobody_in()
    {
        // The answer says yes but carries no tokens. The card has to show an error and must not
        // stay in its finalizing state.
        _status = "confirmed";
        Wait(() => Card.ErrorLabel.IsVisible);
        Assert.Contains("missing-token", Card.ErrorLabel.Text);
        Assert.False(AccountManager.IsHttpLoginSucceed || PlayerHands.Part<QrLoginPanelComponent>().IsFinalizing);
    }

    /// <summary>Runs the game until a condition is met. The server answers in real time, however fast the game runs.</summary>
    private void Wait(Func<bool> condition) =>
        Assert.True(SpinWait.SpinUntil(() => { _game.Run(0.1f); return condition(); }, TimeSpan.FromSeconds(20)));
}
