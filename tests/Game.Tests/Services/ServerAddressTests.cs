using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class ServerAddressTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.StartAsPlayer(1);

    private GameDialog_ViewBinding Dialog => _game.View<GameDialog_ViewBinding>();

    public void Dispose()
    {
        _game.Dispose();
        KeyValueStore.Shared.Delete(Servers.CustomAddressKey);
        Servers.Configure([]);
    }

    [Fact]
    public void Without_a_server_the_player_types_its_address_until_it_is_one()
    {
        // The player leaves the field empty, then cancels the dialog.
        string question = LocalizationManager.Get("NoServerYet"), chosen = LocalizationManager.Format("ServerChosen", "play.example.org");
        Assert.Equal((question, ""), Ask());
        Assert.Null(Answer(""));
        Ask();
        _game.Press(Key.Escape);
        Assert.Null(GameDialog.Question);

        // A typing mistake can be corrected in the same dialog.
        Ask();
        Assert.Equal(LocalizationManager.Format("ServerAddressWrong", "play example"), Answer("play example"));
        Assert.Equal(("play example", true), (Dialog.InputField.SelectedText, Dialog.InputField.IsFocused));
        Assert.Equal(chosen, Answer(" https://play.example.org:8443 "));
        _game.Click(Dialog.ConfirmButton);
        Assert.Equal((null, null), (GameDialog.Question, Servers.Current));

        // The player opens the dialog again before the restart. The notice above the field says how to forget the server.
        Assert.Equal((chosen, "https://play.example.org:8443"), Ask());
        Assert.Equal(LocalizationManager.Get("ServerUnchosen"), Answer("Network prod"));
        _game.Click(Dialog.ConfirmButton);
        Assert.Equal((question, ""), Ask());
        Assert.Equal(LocalizationManager.Format("ServerChosen", "10.0.0.7"), Answer("10.0.0.7"));
        Servers.Configure([]);
        Assert.Equal("10.0.0.7", Servers.Current?.lobbyHost);

        // No server answers at this address. Keys that were meant for the game do not change it, and one click is enough to continue.
        _game.Click(Dialog.ConfirmButton);
        GameDialog.ShowInput("Another question", null);
        _game.Run(0.1f);
        for (int attempt = 0; attempt < 2; attempt++)
            Servers.ReportNoAnswer("10.0.0.7");
        _game.Run(1);
        _game.Type("w");
        Assert.Equal("10.0.0.7", Dialog.InputField.Value);
        _game.Click(Dialog.CancelButton);
        Assert.Equal("Another question", GameDialog.Question);
        _game.Click(Dialog.ConfirmButton);
        Assert.Null(GameDialog.Question);

        // The player corrects the address. Until the restart, he reads that the game will use the new one.
        Servers.ReportNoAnswer("10.0.0.7");
        _game.Click(Dialog.InputField);
        Assert.Equal(LocalizationManager.Format("ServerChosen", "10.0.0.8"), Answer("１０.０.０.８"));
        _game.Click(Dialog.ConfirmButton);
        Servers.ReportNoAnswer("10.0.0.7");
        Assert.Equal((LocalizationManager.Format("ServerChosen", "10.0.0.8"), false), (GameDialog.Question, Dialog.InputField.IsVisible));
        Servers.Override("prod");
        GameDialog.Hide();
        Servers.ReportNoAnswer("10.0.0.7");
        Assert.Equal(LocalizationManager.Get("ServerUnchosen"), GameDialog.Question);
        Assert.Empty(_game.Errors);
    }

    private (string?, string) Ask()
    {
        Assert.False(Servers.CheckReachable());
        _game.Run(1);
        return (GameDialog.Question, Dialog.InputField.Value);
    }

    private string? Answer(string text)
    {
        Dialog.InputField.Value = text;
        _game.Press(Key.Enter);
        _game.Run(1);
        return GameDialog.Question;
    }
}
