/*
 * Runs the QR sign-in over HTTP against a started test server, with one side that waits for a
 * sign-in and a registered player who approves it. CreateAsync yields two different values: the
 * token with which the waiting side polls through StatusAsync, and the code from the picture's
 * address, which the player scans and confirms. xUnit makes a new instance for each test, so
 * server, player and clock are not shared between tests.
 */
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class QrLoginTests : IAsyncLifetime
{
    /// <summary>
    /// The clock stands still until a test calls Advance, so a login expires without real waiting.
    /// </summary>
    private readonly FakeTimeProvider _time = new(DateTimeOffset.FromUnixTimeSeconds(1_800_000_000));
    private TestServer _server = null!;
    private TestPlayer _player = null!;

    public async ValueTask InitializeAsync()
    {
        _server = await TestServer.StartAsync(services => services.AddSingleton<TimeProvider>(_time));
        _player = await _server.RegisterAsync("Phone");
    }

    public ValueTask DisposeAsync() => _server.DisposeAsync();

    [Fact]
    public async Task Who_accepts_signs_the_game_in_once()
    {
        (QrCreateContent login, string code) = await CreateAsync();
        Assert.Equal("pending", (await StatusAsync(login.qrToken)).content!.status);

        Assert.Equal("P***@example.org", (await _player.PostAsync<QrScanContent>(WebPaths.QrScan, new QrScanRequest { qrToken = code })).content!.emailMasked);
        Assert.Equal("scanned", (await StatusAsync(login.qrToken)).content!.status);
        Assert.True((await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = true })).state);

        // The answer is kept because the tokens are handed out once: the next poll with the same
        // token fails.
        QrStatusContent confirmed = (await StatusAsync(login.qrToken)).content!;
        Assert.Equal("confirmed", confirmed.status);
        Assert.Equal(_player.Id, (await _server.GetAsync<UserInfo>(WebPaths.UserInfo, confirmed.tokens!.accessToken)).content!.id);
        Assert.False((await StatusAsync(login.qrToken)).state);
    }

    [Fact]
    public async Task What_the_picture_shows_collects_nothing()
    {
        (QrCreateContent login, string code) = await CreateAsync();
        // No scan comes first here, and the confirmation still counts, as the tokens at the end
        // show.
        await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = true });
        Assert.NotEqual(login.qrToken, code);
        Assert.False((await StatusAsync(code)).state);
        // The polling token is not accepted in place of the code, and the failed attempts do not
        // use up the login.
        Assert.False((await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = login.qrToken, accept = true })).state);
        Assert.NotNull((await StatusAsync(login.qrToken)).content!.tokens);
    }

    [Fact]
    public async Task Rejected_expired_and_taken_ones_sign_nobody_in()
    {
        (QrCreateContent rejected, string code) = await CreateAsync();
        await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = false });
        Assert.Equal("rejected", (await StatusAsync(rejected.qrToken)).content!.status);
        // A rejection is final, so a later yes with the same code fails.
        Assert.False((await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = true })).state);

        // The first account that scans the code decides.
        (QrCreateContent taken, code) = await CreateAsync();
        await _player.PostAsync<QrScanContent>(WebPaths.QrScan, new QrScanRequest { qrToken = code });
        TestPlayer other = await _server.RegisterAsync("Onlooker");
        Assert.False((await other.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = true })).state);

        // Advancing by exactly the lifetime is enough, so a login is no longer valid at the moment
        // its lifetime ends.
        _time.Advance(QrLogins.Lifetime);
        Assert.Equal("expired", (await StatusAsync(taken.qrToken)).content!.status);
        Assert.False((await _player.PostAsync<object>(WebPaths.QrConfirm, new QrConfirmRequest { qrToken = code, accept = true })).state);
    }

    private Task<ServerResponse<QrStatusContent>> StatusAsync(string token) => _server.GetAsync<QrStatusContent>($"{WebPaths.QrStatus}?token={token}");

    private async Task<(QrCreateContent Login, string Code)> CreateAsync()
    {
        QrCreateContent login = (await _server.PostAsync<QrCreateContent>(WebPaths.QrCreate, new EmptyRequestBody())).content!;
        (int status, string picture) = await _server.SendTextAsync(new HttpRequestMessage(HttpMethod.Get, login.qrImageUrl));
        Assert.Equal(200, status);
        // The letters of the PNG signature lie within the first eight characters. A shorter body
        // makes the range throw.
        Assert.Contains("PNG", picture[..8]);
        // Split keeps everything after "code=", so the code has to be the last parameter of the
        // image address.
        return (login, login.qrImageUrl.Split("code=")[1]);
    }
}
