/*
 * Opens the server's pages and posts their forms as a person's browser would, with cookies and
 * redirects. Each request goes through TakeAsync, which stores the status, the final path and the
 * decoded text of the page. SendAsync reads the anti-forgery token from that stored text, so the
 * page with a form has to be opened before the form is sent. Cookies belong to the instance, so
 * two instances are two separate sessions.
 */
using System.Net;
using System.Text.RegularExpressions;

namespace Vantrel.Tests;

/// <summary>A simple browser for tests: opens pages and sends their forms.</summary>
/// <param name="host">Host name that it sends in place of the server's.</param>
public sealed partial class Browser(TestServer server, string language = "en-US", string? host = null) : IDisposable
{
    /// <summary>
    /// This client follows redirects, unlike the one in TestServer, so a test sees the page where a
    /// form finally leads.
    /// </summary>
    private readonly HttpClient _http = new(new SocketsHttpHandler { CookieContainer = new CookieContainer() }) { BaseAddress = new Uri(server.Address), DefaultRequestHeaders = { { "Accept", "text/html" }, { "Accept-Language", language } } };

    /// <summary>Path of the last page, after all redirects.</summary>
    public string Place { get; private set; } = "";
    public HttpStatusCode Status { get; private set; }

    /// <summary>Text of the last page.</summary>
    public string Text { get; private set; } = "";

    public Task<string> OpenAsync(string path) => TakeAsync(new HttpRequestMessage(HttpMethod.Get, path));

    /// <summary>Posts a form, with the anti-forgery token of the last page.</summary>
    public Task<string> SendAsync(string path, params (string Name, string Value)[] fields) => SendAsync(path, [], fields);

    public Task<string> SendAsync(string path, (string Name, string FileName, byte[] Content)[] files, params (string Name, string Value)[] fields)
    {
        var form = new MultipartFormDataContent();
        // If the last page held no token, the form goes out without one.
        if (Token().Match(Text) is { Success: true } token)
            form.Add(new StringContent(token.Groups[1].Value), "__RequestVerificationToken");
        foreach ((string name, string value) in fields)
            form.Add(new StringContent(value), name);
        foreach ((string name, string fileName, byte[] content) in files)
            form.Add(new ByteArrayContent(content), name, fileName);
        return TakeAsync(new HttpRequestMessage(HttpMethod.Post, path) { Content = form });
    }

    public async Task RegisterAsync(string nickName)
    {
        await OpenAsync("/register");
        await SendAsync("/register", ("nickName", nickName), ("email", $"{nickName}@example.org"), ("password", TestServer.Password), ("agreed", "true"));
    }

    public async Task SignInAsync(string email, string password = TestServer.Password)
    {
        await OpenAsync("/login");
        await SendAsync("/login", ("email", email), ("password", password));
    }

    public void Dispose() => _http.Dispose();

    private async Task<string> TakeAsync(HttpRequestMessage request)
    {
        // Null keeps the usual Host header, taken from the address of the request.
        request.Headers.Host = host;
        using HttpResponseMessage response = await _http.SendAsync(request);
        Status = response.StatusCode;
        // After redirects, RequestMessage is the last request that was sent, not the one passed
        // in.
        Place = response.RequestMessage!.RequestUri!.PathAndQuery;
        // Decoded, so that tests can look for text as people read it: "&amp;amp;" in the page
        // becomes "&amp;".
        return Text = WebUtility.HtmlDecode(await response.Content.ReadAsStringAsync());
    }

    [GeneratedRegex("name=\"__RequestVerificationToken\" type=\"hidden\" value=\"([^\"]+)\"")]
    private static partial Regex Token();
}
