/*
 * Sets up the server's web side in two phases: AddWeb registers services and configures Kestrel
 * before the host is built, and MapWeb then builds the request pipeline and maps the endpoints,
 * resolving singletons that AddWeb has registered. A request passes the rate limits first, then
 * the limit of parallel answers, sign-in and authorization, and last GuardUploadSpace, which
 * reserves room for forms before an endpoint reads them. The middleware order matters, as later
 * steps rely on the endpoint, body and size limit that earlier ones have set.
 */
using System.Net;
using System.Net.Mime;
using System.Text.Encodings.Web;
using System.Text.Unicode;
using Microsoft.AspNetCore.Authentication.BearerToken;
using Microsoft.AspNetCore.DataProtection;
using Microsoft.AspNetCore.Http.Extensions;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Identity;
using Microsoft.AspNetCore.Mvc.RazorPages;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Options;
using Microsoft.Extensions.WebEncoders;

namespace Vantrel.Server;

/// <summary>The web side: the games' requests, and the pages for browsers.</summary>
public static class WebServices
{
    /// <summary>
    /// The web settings are read at once rather than injected, because the ports and the envelope
    /// need them before a service provider exists. The certificate, the keys and the site's content
    /// all live below settings.Data.
    /// </summary>
    public static void AddWeb(this WebApplicationBuilder builder, ServerSettings settings)
    {
        IServiceCollection services = builder.Services;
        WebSettings web = services.AddSettings<WebSettings>(builder.Configuration, "Web");
        services.AddSingleton(new WebEnvelope(web.EnvelopeKey, web.EnvelopeIv));
        services.AddSingleton(provider => new ServerCertificate(Path.Combine(settings.Data, "certificate.pfx"), provider.GetRequiredService<TimeProvider>()));
        services.AddSingleton<ServerAddress>();
        services.AddWebLimits(web);
        services.AddSingleton<ConnectionLimits>();
        // Makes a request that cannot be bound throw BadHttpRequestException in every environment,
        // not just in development. WebLimits.HandleLimitErrorsAsync turns that into the status of
        // the exception.
        services.Configure<RouteHandlerOptions>(static options => options.ThrowOnBadRequest = true);
        services.ConfigureHttpJsonOptions(static options => WebJson.Configure(options.SerializerOptions).Converters.Add(new NulRejectingConverter()));

        // Addresses and certificates that the operator has set take precedence.
        IConfigurationSection own = builder.Configuration.GetSection("Kestrel");
        // A certificate on a single endpoint is enough: the default from ServerCertificate is then
        // set for none of them.
        bool hasOwnCertificate = own.GetSection("Certificates:Default").Exists()
            || own.GetSection("Endpoints").GetChildren().Any(static port => port.GetSection("Certificate").Exists());
        // Either setting keeps both default ports closed. Without them, HTTPS listens on all
        // interfaces, but plain HTTP on the loopback address only.
        if (builder.Configuration["urls"] is not { Length: > 0 } && !own.GetSection("Endpoints").Exists())
        {
            // Define the ports by settings: a port that is opened by a call keeps its certificate even after that is renewed.
            builder.Configuration.AddInMemoryCollection(
            [
                new("Kestrel:Endpoints:Friends:Url", $"https://*:{web.Port}"),
                new("Kestrel:Endpoints:Local:Url", $"http://{IPAddress.Loopback}:{web.LocalPort}")
            ]);
        }

        builder.WebHost.ConfigureKestrel(kestrel =>
        {
            kestrel.AddServerHeader = false;
            // Both become 64 << 10 = 65,536 bytes. Kestrel does not start if the buffer is smaller
            // than its limits for the request line or all headers, by default 8 KB and 32 KB, so
            // keep that in mind when lowering the constant.
            kestrel.Limits.MaxRequestBodySize = kestrel.Limits.MaxRequestBufferSize = WebLimits.MaxRequestBytes;

            // Allow only HTTP/1.1: HTTP/2 buffers a megabyte before anybody asks for it.
            kestrel.ConfigureEndpointDefaults(port =>
            {
                port.Protocols = HttpProtocols.Http1;
                ConnectionLimits limits = port.ApplicationServices.GetRequiredService<ConnectionLimits>();
                // Runs once for each connection, not for each request, and all ports share the one
                // ConnectionLimits. Endpoint defaults are applied before HTTPS is added, so the
                // limit also covers the TLS handshake.
                port.Use(next => connection => limits.LimitAsync(connection, next));
            });
            // The callback runs whenever an HTTPS endpoint is set up, and takes the certificate
            // that is current at that moment.
            if (!hasOwnCertificate)
                kestrel.ConfigureHttpsDefaults(https => https.ServerCertificate = kestrel.ApplicationServices.GetRequiredService<ServerCertificate>().Value);
        });

        // Holds for each connection: once this much is unread, the transport stops reading from
        // the socket. A thousand connections thus keep about 64 MB here, instead of a gigabyte
        // with the default of 1 MB.
        services.Configure<SocketTransportOptions>(static sockets => sockets.MaxReadBufferSize = WebLimits.MaxRequestBytes);

        // Keep the keys with the server's data: if they were lost, everybody would be signed out.
        string keys = Path.Combine(settings.Data, "keys");
        PrivateFile.CreateFolder(keys);
        // The application name is mixed into all protected data. Changing it makes cookies and
        // tokens unreadable even if the keys are kept; leaving it out would derive it from the
        // server's folder, with the same effect after a move.
        services.AddDataProtection().SetApplicationName("tarnhold").PersistKeysToFileSystem(new DirectoryInfo(keys));
        services.AddAccounts();
        services.AddCommunity();
        services.AddPages();
        services.AddSettings<MailSettings>(builder.Configuration, "Mail");
        services.AddSingleton(new SiteContent(Path.Combine(settings.Data, "site.json")));
        services.AddSingleton<Analytics>();
        services.AddSettings<FileSettings>(builder.Configuration, "Files");
        services.AddSingleton<SubnetQuotas>();
        services.AddSingleton<ViewCounter>();
        // Hosts the singleton registered above. AddHostedService<ViewCounter>() would create a
        // second instance, which would write its own empty counters while the real ones only grow.
        // PackageLinkHost is registered alike.
        services.AddHostedService(static all => all.GetRequiredService<ViewCounter>());
        services.AddSingleton<Uploads>();
        services.AddScoped<FileStore>();
        services.AddScoped<SharedDesigns>();
        services.AddSingleton<TrainingData>();
        services.AddSettings<WorkshopSettings>(builder.Configuration, "Workshop");
        services.AddSingleton<Catalogue>();
        services.AddSingleton<Samples>();
        services.AddScoped<SiteLoader>();
        services.AddSingleton<OperatorCommands>();
        services.AddHostedService<OperatorPipe>();
        services.AddScoped<Publisher>();
        services.AddScoped<Skins>();
        services.AddSingleton<PackageLink>();
        services.AddSingleton<PackageLinkHost>();
        services.AddHostedService(static all => all.GetRequiredService<PackageLinkHost>());
        services.AddScoped<BattleStats>();
        services.AddSingleton<ReportDeduplicator>();
        services.AddSingleton<WeeklyRankingCache>();
        services.AddSettings<RewardSettings>(builder.Configuration, "Rewards");
        services.AddScoped<Rewards>();
        services.AddScoped<Campaigns>();
    }

    private static void AddPages(this IServiceCollection services)
    {
        services.AddHttpContextAccessor();
        services.AddScoped<PageTexts>();
        // By default, Razor writes letters outside Basic Latin as entities, such as &#xE4; for ä.
        // This sends them as they are; characters with a meaning in HTML are still encoded.
        services.Configure<WebEncoderOptions>(static options => options.TextEncoderSettings = new TextEncoderSettings(UnicodeRanges.All));
        services.ConfigureApplicationCookie(static cookie =>
        {
            cookie.LoginPath = "/login";
            cookie.AccessDeniedPath = "/error/403";
            cookie.Cookie.Name = "tarnhold";
            cookie.ExpireTimeSpan = TimeSpan.FromDays(30);
        });

        // With the strict default, a link from another website would bring a new cookie, and no open form could be sent any more.
        services.AddAntiforgery(static forms => forms.Cookie.SameSite = SameSiteMode.Lax);

        // Terms and privacy share a page. The assembly with the pages is named here, because tests start from another one.
        services.AddRazorPages(static options =>
        {
            // Routes and page names are relative to this folder. The convention below adds a
            // second route to /Text, which keeps its first.
            options.RootDirectory = "/Web/Pages";
            options.Conventions.AddPageRoute("/Text", WebPaths.PrivacyPage);
        }).AddApplicationPart(typeof(WebServices).Assembly).AddMvcOptions(static options => options.ModelMetadataDetailsProviders.Add(new EmptyStringMetadataProvider()));
    }

    /// <summary>
    /// Presence lives as long as the server. The others are created for each request, so they
    /// cannot keep state between requests, and singletons must not take them by constructor but
    /// open a scope, as ViewCounter does.
    /// </summary>
    private static void AddCommunity(this IServiceCollection services)
    {
        services.AddSingleton<Presence>();
        services.AddScoped<Friends>();
        services.AddScoped<Clans>();
        services.AddScoped<Forum>();
        services.AddScoped<IChatPeople, ChatPeople>();
    }

    private static void AddAccounts(this IServiceCollection services)
    {
        // The cookie is the default scheme, so UseAuthentication reads only that. Bearer tokens
        // count where an endpoint or a service asks for their scheme by name.
        services.AddAuthentication(IdentityConstants.ApplicationScheme).AddBearerToken(BearerTokenDefaults.AuthenticationScheme, static options =>
        {
            options.BearerTokenExpiration = TimeSpan.FromHours(1);
            options.RefreshTokenExpiration = TimeSpan.FromDays(60);
        }).AddIdentityCookies();
        services.AddAuthorization();
        services.AddIdentityCore<Account>(static options =>
        {
            // Identity then also refuses accounts without a valid email address.
            options.User.RequireUniqueEmail = true;
            options.User.AllowedUserNameCharacters = "";
            // Length is the only demand: "abcdefgh" passes, "Ab1!xyz" with its seven characters
            // does not.
            options.Password.RequiredLength = 8;
            options.Password.RequireDigit = options.Password.RequireLowercase = options.Password.RequireUppercase = options.Password.RequireNonAlphanumeric = false;
        }).AddEntityFrameworkStores<ServerDb>().AddSignInManager().AddDefaultTokenProviders();

        // Check the security stamp with each request, so that a ban or a new password ends a browser's session with the next page. The
        // interval is negative, in case the machine's date was set back.
        services.Configure<SecurityStampValidatorOptions>(static options => options.ValidationInterval = TimeSpan.MinValue);
        // AddIdentityCore has already registered a hasher of its own. The later registration wins
        // when UserManager asks for one.
        services.AddScoped<IPasswordHasher<Account>, DigestPasswordHasher>();
        services.AddSingleton<LoginThrottle>();
        services.AddScoped<SignInService>();
        services.AddScoped<AccountRemoval>();
        services.AddSingleton<Mailer>();
        services.AddSingleton<AccessTokens>();
        services.AddSingleton<Tickets>();
        services.AddSingleton<QrLogins>();
        services.AddSingleton<AccountSessions>();
        services.AddSingleton<IAccounts, Accounts>();
    }

    public static void MapWeb(this WebApplication server)
    {
        WebLimits.LogTrustedProxies(server);
        // Must come first: it remembers the body and length of the request before
        // LimitConcurrencyAsync and GuardUploadSpace replace them, and drains the rest after
        // everything below has answered.
        server.Use(WebLimits.DrainRequestAsync);
        server.UseExceptionHandler("/error/500");
        // Inside the exception handler, which clears the response and runs the steps below again
        // for /error/500. Placed above it, the headers would be missing from that page.
        server.Use(AddSecurityHeaders);

        // Games and downloads read the status, but people need a page that explains it.
        server.UseWhen(static context => context.Request.Headers.Accept.ToString().Contains("text/html"), static browser => browser.UseStatusCodePagesWithReExecute("/error/{0}"));
        // The limits look up the upload policy in the endpoint's metadata, so routing has to
        // precede them. It follows the error handling, so that a re-executed /error path is
        // matched anew.
        server.UseRouting();
        server.UseRateLimiter();
        // Sits inside the exception handler and the status pages: a used-up quota becomes a plain
        // 429 rather than a 500, and browsers still get the page for it.
        server.Use(WebLimits.HandleLimitErrorsAsync);
        server.UseMiddleware<GameRequestMiddleware>();
        // Comes before authentication, so that the work of checking an account also counts towards
        // the subnet's parallel answers.
        server.Use(WebLimits.LimitConcurrencyAsync);
        server.UseAuthentication();
        server.UseAuthorization();
        // Comes after authorization, so that a refused request reserves no space, and before the
        // endpoints, which read the form.
        server.Use(GuardUploadSpace);
        server.MapRazorPages();
        // Opens a new stream for each request, which the result disposes. The name must match that
        // of the embedded resource, or the stream is null and the request fails.
        server.MapGet("site.css", static () => Results.Stream(typeof(WebServices).Assembly.GetManifestResourceStream("site.css")!, "text/css"));
        server.MapLogin();
        server.MapQrLogin();
        server.MapFriends();
        server.MapClans();
        server.MapBattleStats();
        server.MapRewards();
        server.MapNews();
        server.MapFiles();
        server.MapDesigns();
        server.MapTraining();
        server.MapPackages();
        // All query parameters are nullable and thus optional. One that is no number, such as
        // page=abc, is a bad request.
        server.MapGet(WebPaths.SkinPacks, static async (int? page, int? limit, string? keyword, string? vehicleGuid, Skins skins) =>
            Reply.Of(await skins.ListAsync(new Paging(page, limit, 18), keyword ?? "", vehicleGuid ?? "")));
        // A chat socket is authenticated only when it opens, and may stay open for hours. Without
        // this handler, it would outlive the session that has ended.
        server.Services.GetRequiredService<AccountSessions>().Ended += (userId, _) => server.Services.GetRequiredService<ChatSockets>().Drop(userId);
        // Waits until the ports are open, so a failed start announces no address.
        server.Lifetime.ApplicationStarted.Register(() => LogAddress(server.Logger, server.Services.GetRequiredService<ServerAddress>()));
    }

    private static void LogAddress(ILogger log, ServerAddress address)
    {
        log.LogInformation("Friends find this server at {Address}", address.ForFriends);
        if (address.OtherHosts is { Count: > 0 } others)
            log.LogInformation("This machine has other addresses, too: {Others}. If friends cannot connect, have them try one of these instead.", string.Join(", ", others));
    }

    /// <summary>Tells browsers that these pages run no script but their own, cannot be framed, and load nothing from elsewhere.</summary>
    private static Task AddSecurityHeaders(HttpContext context, RequestDelegate next)
    {
        IHeaderDictionary headers = context.Response.Headers;
        // Whatever is not listed falls back to 'none', fonts and fetch requests included. The last
        // three directives have no such fallback and must be spelled out. A changed page script
        // needs a matching digest, or browsers refuse to run it.
        headers.ContentSecurityPolicy = $"default-src 'none'; script-src '{PageScript.Digest}'; img-src 'self'; style-src 'self'; "
            + "form-action 'self'; base-uri 'none'; frame-ancestors 'none'";
        headers.XContentTypeOptions = "nosniff";
        headers["Referrer-Policy"] = "same-origin";
        return next(context);
    }

    /// <summary>
    /// Bounds the memory and disk space that forms take: checks the announced length, reserves that
    /// much, and swaps the body for a stream that keeps count. Refusals set only a status and skip
    /// the endpoint.
    /// </summary>
    private static async Task GuardUploadSpace(HttpContext context, RequestDelegate next)
    {
        HttpRequest request = context.Request;
        // Error pages pass here, too, even after a refused upload: LimitConcurrencyAsync has
        // removed their content type.
        if (!request.HasFormContentType)
        {
            await next(context);
            return;
        }

        // Only pages read forms. ASP.NET reads those that cannot have files, and keeps them in memory.
        IHttpMaxRequestBodySizeFeature? size = context.Features.Get<IHttpMaxRequestBodySizeFeature>();
        bool isPage = context.GetEndpoint()?.Metadata.GetMetadata<PageActionDescriptor>() is not null;
        bool canHaveFiles = request.ContentType?.StartsWith(MediaTypeNames.Multipart.FormData, StringComparison.OrdinalIgnoreCase) == true;
        if (isPage && !canHaveFiles)
        {
            // Browsers use the encoding of the page, which is UTF-8. For some others, ASP.NET has an exception that ends up in the log.
            request.ContentType = MediaTypeNames.Application.FormUrlEncoded;
            // The limit is read-only once reading has begun, and setting it would throw. That is
            // the case for requests that LimitConcurrencyAsync has buffered, with this same limit.
            if (size is { IsReadOnly: false })
                size.MaxRequestBodySize = WebLimits.MaxRequestBytes;
        }

        // Check the length here: the check for forged forms reads the request first, and would report a forgery.
        if (request.ContentLength > size?.MaxRequestBodySize)
        {
            // With a limit of 65,536, a length of 70,000 ends here, while exactly 65,536 passes.
            // If the length or the limit is null, the comparison is false and the request goes on.
            context.Response.StatusCode = StatusCodes.Status413PayloadTooLarge;
            return;
        }

        var body = new LimitedFormStream(request.Body, WebLimits.SubnetOf(context), context.RequestServices.GetRequiredService<Uploads>(),
            context.RequestServices.GetRequiredService<DiskSpace>(), context.RequestServices.GetRequiredService<SubnetQuotas>());
        // Frees the reservation however the request ends. After a refusal below, the stream is
        // disposed twice, so its Dispose must bear that.
        context.Response.RegisterForDispose(body);
        request.Body = body;
        try
        {
            // A chunked request announces no length and reserves nothing in advance.
            body.Reserve(request.ContentLength ?? 0);
        }
        catch (LimitException e)
        {
            // Release the reserved space, though the browser is still sending.
            body.Dispose();
            context.Response.StatusCode = e is QuotaExceededException ? StatusCodes.Status429TooManyRequests : StatusCodes.Status507InsufficientStorage;
            return;
        }

        // Sets the parsed form, so that the forgery check and the page use it instead of reading
        // the body again. Other endpoints read the limited stream themselves.
        if (isPage && canHaveFiles)
            request.Form = await MultipartForm.ReadAsync(body, request.GetMultipartBoundary(), context.Response, context.RequestAborted);
        await next(context);
    }
}
