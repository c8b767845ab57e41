using System.Net.Http.Headers;
using System.Net.Mime;
using System.Runtime.CompilerServices;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Identity;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;

namespace Vantrel.Tests;

/// <summary>Runs the real server in this process, on free ports of this machine, usually with an empty folder that is deleted afterwards.</summary>
public sealed class TestServer : IAsyncDisposable
{
    public const string Password = "correct horse";

    [ModuleInitializer]
    internal static void PassByTheProxy() => Environment.SetEnvironmentVariable("no_proxy", "127.0.0.1,localhost");

    // Tests look at redirects themselves.
    private static readonly HttpClient Http = new(new SocketsHttpHandler { AllowAutoRedirect = false, UseCookies = false });

    /// <summary>
    /// Address of a PostgreSQL server, such as "Host=/tmp;Username=postgres". Tests then use it, with a database for each data folder.
    /// </summary>
    private static readonly string? Postgres = Environment.GetEnvironmentVariable("TARNHOLD_TEST_POSTGRES");

    private readonly bool _keepsData;

    private TestServer(string? data)
    {
        _keepsData = data is not null;
        Data = data ?? Directory.CreateTempSubdirectory("tarnhold-server").FullName;
    }

    public WebApplication App { get; private set; } = null!;

    public string Data { get; }

    /// <summary>Address of the pages, without TLS.</summary>
    public string Address => App.Urls.First(static url => url.StartsWith("http:", StringComparison.Ordinal));

    /// <summary>The address that players enter. With TLS if the server was started so.</summary>
    public string ForFriends => App.Services.GetRequiredService<ServerAddress>().ForFriends;

    public static Task<TestServer> StartAsync(Action<IServiceCollection>? configure = null, params string[] settings) => StartInAsync(null, configure, settings);

    /// <param name="data">Data folder, which is kept afterwards. Null for a temporary one.</param>
    public static async Task<TestServer> StartInAsync(string? data, Action<IServiceCollection>? configure = null, params string[] settings)
    {
        var server = new TestServer(data);
        string[] always = ["--Data", server.Data, "--Lobby:Port", "0", "--Battle:Port", "0", "--Workshop:Port", "0", "--Web:LoginsPerMinute", "100000", "--Web:AccountsPerDay", "100000", "--Web:RequestsPerSecond", "100000", "--Web:UploadsPerMinute", "100000", "--Logging:LogLevel:Default", "Warning"];
        string[] addresses = settings.Contains("--Web:Port") ? [] : ["--urls", "http://127.0.0.1:0"];
        server.App = await ServerHost.CreateAsync([.. always, .. addresses, "--ConnectionString", DatabaseFor(server.Data), .. settings], configure);
        await server.App.StartAsync();
        return server;
    }

    /// <summary>Connection string for a server with this data folder. Empty for SQLite in that folder.</summary>
    public static string DatabaseFor(string data) => Postgres is null ? "" : $"{Postgres};Database={Path.GetFileName(data).ToLowerInvariant()}";

    /// <summary>Registers an account with <see cref="Password"/>.</summary>
    public async Task<TestPlayer> RegisterAsync(string nickName)
    {
        string email = $"{nickName.Replace(' ', '.')}@example.org";
        await using (AsyncServiceScope scope = App.Services.CreateAsyncScope())
        {
            IdentityResult result = await scope.ServiceProvider.GetRequiredService<SignInService>().RegisterAsync(email, nickName, Password);
            if (!result.Succeeded)
                throw new InvalidOperationException($"{nickName}: {result}");
        }

        TokenPairContent tokens = (await PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = email, password = Password })).content!;
        return new TestPlayer(this, email, tokens, (await GetAsync<UserInfo>(WebPaths.UserInfo, tokens.accessToken)).content!);
    }

    public Task<ServerResponse<T>> GetAsync<T>(string path, string? token = null) => SendAsync<T>(new HttpRequestMessage(HttpMethod.Get, $"{Address}/{path}"), token);

    public Task<ServerResponse<T>> PostAsync<T>(string path, object body, string? token = null) =>
        SendAsync<T>(new HttpRequestMessage(HttpMethod.Post, $"{Address}/{path}") { Content = new StringContent(WebJson.Write(body), Encoding.UTF8, MediaTypeNames.Application.Json) }, token);

    /// <summary>Sends a request and returns the reply as it is.</summary>
    public async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, string? token = null)
    {
        if (token is not null)
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", token);
        return await Http.SendAsync(request);
    }

    public async Task<(int Status, string Text)> SendTextAsync(HttpRequestMessage request, string? token = null)
    {
        using HttpResponseMessage response = await SendAsync(request, token);
        return ((int)response.StatusCode, await response.Content.ReadAsStringAsync());
    }

    /// <param name="body">Makes the request a POST.</param>
    public async Task<byte[]> DownloadAsync(string address, HttpContent? body = null)
    {
        using HttpResponseMessage response = await SendAsync(new HttpRequestMessage(body is null ? HttpMethod.Get : HttpMethod.Post, address) { Content = body });
        return await response.EnsureSuccessStatusCode().Content.ReadAsByteArrayAsync();
    }

    public async ValueTask DisposeAsync()
    {
        await App.DisposeAsync();

        // The connection pool keeps the database open, and Windows deletes no open file.
        Microsoft.Data.Sqlite.SqliteConnection.ClearAllPools();
        if (_keepsData)
            return;

        Directory.Delete(Data, recursive: true);
        if (Postgres is not null)
        {
            await using var db = new PostgresServerDb(new DbContextOptionsBuilder<PostgresServerDb>().UseNpgsql(DatabaseFor(Data)).Options);
            await db.Database.EnsureDeletedAsync();
        }
    }

    private async Task<ServerResponse<T>> SendAsync<T>(HttpRequestMessage request, string? token)
    {
        (int status, string text) = await SendTextAsync(request, token);
        if (status >= 400)
            throw new HttpRequestException($"{request.RequestUri}: {status} {text}");
        return WebJson.Read<ServerResponse<T>>(text)!;
    }
}

/// <summary>A signed-in player.</summary>
public sealed record TestPlayer(TestServer Server, string Email, TokenPairContent Tokens, UserInfo Info)
{
    public string Id => Info.id;

    public Task<ServerResponse<T>> GetAsync<T>(string path) => Server.GetAsync<T>(path, Tokens.accessToken);

    public Task<ServerResponse<T>> PostAsync<T>(string path, object body) => Server.PostAsync<T>(path, body, Tokens.accessToken);
}
