using System.Net;
using System.Threading.RateLimiting;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.AspNetCore.Mvc.RazorPages;
using Microsoft.AspNetCore.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>How much one home may ask of the web side. Beyond it the answer is 429.</summary>
public static class WebLimits
{
    /// <summary>For what keeps large things.</summary>
    public const string Uploads = "uploads";

    /// <summary>Bytes that anybody may have lie in memory, a thousand times over. Uploads say that they need more, and then there are only a few.</summary>
    public const int MaxRequestBytes = 64 << 10;

    private const int UploadsAtOnce = 4, PageUploadsAtOnce = 16, DownloadsAtOnce = 1000, MaxWaiting = 1000;

    /// <summary>Counts what has no limit.</summary>
    private static readonly ulong Nobody = ClientSubnet.Of(IPAddress.None);

    private static readonly PartitionedRateLimiter<ulong> AnswersPerSubnet = PartitionedRateLimiter.Create<ulong, ulong>(static subnet =>
        RateLimitPartition.GetConcurrencyLimiter(subnet, static _ => new ConcurrencyLimiterOptions { PermitLimit = Math.Max(2, Environment.ProcessorCount / 2), QueueLimit = int.MaxValue }));

    private static readonly PathString Files = $"/{WebPaths.At(WebPaths.Files, "").TrimEnd('/')}";

    public static void AddWebLimits(this IServiceCollection services, WebSettings settings)
    {
        services.PostConfigure<ForwardedHeadersOptions>(headers => TrustProxies(headers, settings.Proxies));
        services.AddRateLimiter(limiter => Limit(limiter, settings));
    }

    /// <summary>Whoever switches these headers on lets everybody send them, and so choose an address for each request.</summary>
    private static void TrustProxies(ForwardedHeadersOptions headers, string others)
    {
        headers.KnownProxies.Add(IPAddress.Loopback);
        headers.KnownProxies.Add(IPAddress.IPv6Loopback);
        foreach (string proxy in others.Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            if (IPAddress.TryParse(proxy, out IPAddress? address))
                headers.KnownProxies.Add(address);
            else if (System.Net.IPNetwork.TryParse(proxy, out System.Net.IPNetwork network))
                headers.KnownIPNetworks.Add(network);
            else
                throw new InvalidOperationException($"Web:Proxies names '{proxy}', which is not an address such as 10.0.0.7 or 172.18.0.0/16.");
        }
    }

    /// <summary>For whoever has a proxy elsewhere, and would wonder why all players behind it share one limit.</summary>
    public static void LogTrustedProxies(WebApplication server)
    {
        ForwardedHeadersOptions headers = server.Services.GetRequiredService<IOptions<ForwardedHeadersOptions>>().Value;
        if (headers.ForwardedHeaders != ForwardedHeaders.None && server.Services.GetRequiredService<IOptions<WebSettings>>().Value.Proxies.Length == 0)
            server.Logger.LogInformation("Only a proxy at 127.0.0.1 is trusted to say whose requests it passes on. Web:Proxies can name others.");
    }

    private static void Limit(RateLimiterOptions limiter, WebSettings settings)
    {
        limiter.RejectionStatusCode = StatusCodes.Status429TooManyRequests;
        limiter.OnRejected = static (refused, _) =>
        {
            // Only what is counted over time says when it can come again.
            bool isCounted = refused.Lease.TryGetMetadata(MetadataName.RetryAfter, out TimeSpan pause);
            string setting = IsDownload(refused.HttpContext) ? isCounted ? "Web:DownloadsPerSecond" : "Web:ConnectionsPerAddress" : isCounted && pause <= TimeSpan.FromSeconds(1) ? "Web:RequestsPerSecond" : IsUpload(refused.HttpContext) ? "Web:UploadsPerMinute" : "Web:RequestsAtOnce";
            refused.HttpContext.RequestServices.GetRequiredService<LimitLog>().Warn(SubnetOf(refused.HttpContext), setting);
            return ValueTask.CompletedTask;
        };

        // Games take a refusal for a piece that is lost, so downloads wait: as many as there are connections.
        PartitionedRateLimiter<HttpContext> perSecond = PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => IsDownload(context)
            ? LimitRate((SubnetOf(context), true), settings.DownloadsPerSecond, mostWaiting: settings.ConnectionsPerAddress)
            : LimitRate((SubnetOf(context), false), settings.RequestsPerSecond, mostWaiting: 0));
        limiter.GlobalLimiter = PartitionedRateLimiter.CreateChained(
            perSecond,
            PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => LimitUploads(context, settings.UploadsPerMinute)),
            PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => LimitAtOnce(context, settings)));
        PerMinute(limiter, Uploads, settings.UploadsPerMinute);
    }

    private static RateLimitPartition<(ulong, bool)> LimitRate((ulong, bool) who, int perSecond, int mostWaiting) => RateLimitPartition.GetTokenBucketLimiter(who, _ => new TokenBucketRateLimiterOptions
    {
        TokenLimit = perSecond * 10,
        TokensPerPeriod = perSecond,
        ReplenishmentPeriod = TimeSpan.FromSeconds(1),
        QueueLimit = mostWaiting
    });

    /// <summary>They come in pieces, hundreds of them within seconds, straight from the disk.</summary>
    private static bool IsDownload(HttpContext context) => context.Request.Path.StartsWithSegments(Files);

    /// <summary>It stays open for as long as the game.</summary>
    private static bool IsChat(HttpContext context) => context.Request.Path.StartsWithSegments($"/{WebPaths.ChatSocket.TrimEnd('/')}");

    /// <summary>An answer lies in memory until it is read. Whoever reads none of theirs waits for themselves, and nobody else does.</summary>
    private static RateLimitPartition<(ulong, bool)> LimitAtOnce(HttpContext context, WebSettings settings)
    {
        if (IsChat(context))
            return RateLimitPartition.GetNoLimiter((Nobody, false));

        bool isDownload = IsDownload(context);
        return RateLimitPartition.GetConcurrencyLimiter((SubnetOf(context), isDownload), _ => isDownload
            ? new ConcurrencyLimiterOptions { PermitLimit = DownloadsAtOnce, QueueLimit = settings.ConnectionsPerAddress }
            : new ConcurrencyLimiterOptions { PermitLimit = settings.RequestsAtOnce, QueueLimit = MaxWaiting });
    }

    /// <summary>An upload may take its time, and lies in memory meanwhile, or on the disk if it comes from a page. More of them wait before they are read.</summary>
    private static RateLimitPartition<(ulong, bool)> LimitUploads(HttpContext context, int mostWaiting)
    {
        if (!IsUpload(context))
            return RateLimitPartition.GetNoLimiter((Nobody, false));

        bool isPage = context.GetEndpoint()!.Metadata.GetMetadata<PageActionDescriptor>() is not null;
        return RateLimitPartition.GetConcurrencyLimiter((SubnetOf(context), isPage), _ => new ConcurrencyLimiterOptions { PermitLimit = isPage ? PageUploadsAtOnce : UploadsAtOnce, QueueLimit = mostWaiting });
    }

    private static bool IsUpload(HttpContext context) =>
        HttpMethods.IsPost(context.Request.Method) && context.GetEndpoint()?.Metadata.GetMetadata<EnableRateLimitingAttribute>()?.PolicyName == Uploads;

    /// <summary>Only what is sent counts: looking at the page for it tries nothing and keeps nothing.</summary>
    private static void PerMinute(RateLimiterOptions limiter, string policy, int count) => limiter.AddPolicy(policy, context => HttpMethods.IsPost(context.Request.Method)
        ? RateLimitPartition.GetFixedWindowLimiter(SubnetOf(context), _ => new FixedWindowRateLimiterOptions { PermitLimit = count, Window = TimeSpan.FromMinutes(1) })
        : RateLimitPartition.GetNoLimiter(Nobody));

    /// <summary>
    /// A few answers of one home are worked out at a time. Its other requests wait for these, so that threads are left for everybody else's.
    /// Dispose the turn when the answer is ready.
    /// </summary>
    public static ValueTask<RateLimitLease> LimitConcurrencyAsync(ulong subnet, CancellationToken token = default) => AnswersPerSubnet.AcquireAsync(subnet, cancellationToken: token);

    /// <summary>Sending an answer, or taking in an upload, is no work.</summary>
    public static async Task LimitConcurrencyAsync(HttpContext context, RequestDelegate next)
    {
        if (IsChat(context) || IsDownload(context) || IsUpload(context))
        {
            await next(context);
            return;
        }

        // The page that tells what went wrong reads nothing of what was sent: that may be an upload.
        if (context.Request.Path.StartsWithSegments("/error"))
        {
            (context.Request.ContentType, context.Request.ContentLength, context.Request.Body) = (null, null, Stream.Null);
        }
        else
        {
            // Pages take uploads by POST alone, but would allow any other request to be as long.
            if (context.Features.Get<IHttpMaxRequestBodySizeFeature>() is { IsReadOnly: false } size)
                size.MaxRequestBodySize = MaxRequestBytes;

            // All of it has to be here first, or whoever sends slowly would hold up everybody there.
            var body = new MemoryStream();
            await context.Request.Body.CopyToAsync(body, context.RequestAborted);
            body.Position = 0;
            context.Request.Body = body;
        }

        using RateLimitLease turn = await LimitConcurrencyAsync(SubnetOf(context), context.RequestAborted);
        context.Response.OnStarting(() =>
        {
            turn.Dispose();
            return Task.CompletedTask;
        });
        await next(context);
    }

    /// <summary>
    /// Browsers read no answer before they have sent everything, and the server hangs up five seconds after it has refused an upload. So it
    /// listens to the end, keeping nothing, or hardly anybody would read the reason.
    /// </summary>
    public static async Task DrainRequestAsync(HttpContext context, RequestDelegate next)
    {
        (Stream body, long? length) = (context.Request.Body, context.Request.ContentLength);
        await next(context);
        if (length is null or <= MaxRequestBytes)
            return;

        await context.Response.CompleteAsync();
        if (context.Features.Get<IHttpMaxRequestBodySizeFeature>() is { IsReadOnly: false } size)
            size.MaxRequestBodySize = null;
        try
        {
            await body.CopyToAsync(Stream.Null, context.RequestAborted);
        }
        catch (Exception e) when (e is IOException or OperationCanceledException)
        {
            // They have hung up, and nobody need wait for the rest.
            context.Abort();
        }
    }

    /// <summary>Answers whoever has used up what their home may, see <see cref="SubnetQuotas"/>, or has sent a page more than it takes.</summary>
    public static async Task HandleLimitErrorsAsync(HttpContext context, RequestDelegate next)
    {
        try
        {
            await next(context);
        }
        catch (QuotaExceededException) when (!context.Response.HasStarted)
        {
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
        }
        catch (BadHttpRequestException e) when (!context.Response.HasStarted)
        {
            context.Response.StatusCode = e.StatusCode;
        }
    }

    /// <summary>Whose request it is, see <see cref="ClientSubnet"/>.</summary>
    public static ulong SubnetOf(HttpContext context) => ClientSubnet.Of(context.Connection.RemoteIpAddress ?? IPAddress.Loopback);
}
