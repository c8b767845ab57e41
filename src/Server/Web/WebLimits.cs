using System.Net;
using System.Threading.RateLimiting;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.AspNetCore.Mvc.RazorPages;
using Microsoft.AspNetCore.RateLimiting;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Rate limits of the web side for each subnet. Requests beyond them wait, or get status 429.</summary>
public static class WebLimits
{
    /// <summary>Policy of endpoints that store large content.</summary>
    public const string Uploads = "uploads";

    /// <summary>
    /// Maximum length of a request in bytes, unless it is an upload: a thousand requests may be in memory at once. Endpoints for uploads allow
    /// longer requests, but fewer parallel ones.
    /// </summary>
    public const int MaxRequestBytes = 64 << 10;

    private const int UploadsAtOnce = 4, PageUploadsAtOnce = 16, DownloadsAtOnce = 1000, MaxWaiting = 1000;

    /// <summary>Key for requests without a limit.</summary>
    private static readonly ulong Nobody = ClientSubnet.Of(IPAddress.None);

    private static readonly PartitionedRateLimiter<ulong> AnswersPerSubnet = PartitionedRateLimiter.Create<ulong, ulong>(static subnet =>
        RateLimitPartition.GetConcurrencyLimiter(subnet, static _ =>
            new ConcurrencyLimiterOptions { PermitLimit = Math.Max(2, Environment.ProcessorCount / 2), QueueLimit = int.MaxValue }));

    private static readonly PathString Files = $"/{WebPaths.At(WebPaths.Files, "").TrimEnd('/')}";

    public static void AddWebLimits(this IServiceCollection services, WebSettings settings)
    {
        services.PostConfigure<ForwardedHeadersOptions>(headers => TrustProxies(headers, settings.Proxies));
        services.AddRateLimiter(limiter => Limit(limiter, settings));
    }

    /// <summary>Trusts only known proxies. Otherwise everybody could send the forwarding headers, and choose another address for each request.</summary>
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

    /// <summary>
    /// Logs that only a local proxy is trusted, if the server expects a proxy and none is named: behind any other one, all players
    /// share one limit.
    /// </summary>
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
            // Only rate limits tell when to try again, and not limits of parallel requests.
            bool isCounted = refused.Lease.TryGetMetadata(MetadataName.RetryAfter, out TimeSpan pause);
            string setting = IsDownload(refused.HttpContext) switch
            {
                true => isCounted ? "Web:DownloadsPerSecond" : "Web:ConnectionsPerAddress",
                false when isCounted && pause <= TimeSpan.FromSeconds(1) => "Web:RequestsPerSecond",
                false => IsUpload(refused.HttpContext) ? "Web:UploadsPerMinute" : "Web:RequestsAtOnce"
            };
            refused.HttpContext.RequestServices.GetRequiredService<LimitLog>().Warn(SubnetOf(refused.HttpContext), setting);
            return ValueTask.CompletedTask;
        };

        // The game counts a refused download as a failed piece. So downloads wait instead, up to one for each allowed connection.
        PartitionedRateLimiter<HttpContext> perSecond = PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => IsDownload(context)
            ? LimitRate((SubnetOf(context), true), settings.DownloadsPerSecond, mostWaiting: settings.ConnectionsPerAddress)
            : LimitRate((SubnetOf(context), false), settings.RequestsPerSecond, mostWaiting: 0));
        limiter.GlobalLimiter = PartitionedRateLimiter.CreateChained(
            perSecond,
            PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => LimitUploads(context, settings.UploadsPerMinute)),
            PartitionedRateLimiter.Create<HttpContext, (ulong, bool)>(context => LimitAtOnce(context, settings)));
        PerMinute(limiter, Uploads, settings.UploadsPerMinute);
    }

    private static RateLimitPartition<(ulong, bool)> LimitRate((ulong, bool) who, int perSecond, int mostWaiting) =>
        RateLimitPartition.GetTokenBucketLimiter(who, _ => new TokenBucketRateLimiterOptions
        {
            TokenLimit = perSecond * 10,
            TokensPerPeriod = perSecond,
            ReplenishmentPeriod = TimeSpan.FromSeconds(1),
            QueueLimit = mostWaiting
        });

    /// <summary>
    /// Whether the request is a download. Downloads have limits of their own: they come in hundreds of pieces within seconds, straight from
    /// the disk.
    /// </summary>
    private static bool IsDownload(HttpContext context) => context.Request.Path.StartsWithSegments(Files);

    /// <summary>Whether the request opens the chat socket, which may stay open for hours.</summary>
    private static bool IsChat(HttpContext context) => context.Request.Path.StartsWithSegments($"/{WebPaths.ChatSocket.TrimEnd('/')}");

    /// <summary>
    /// Limits parallel requests, as an answer is in memory until it is read. A client that reads none of its answers only delays its own
    /// subnet.
    /// </summary>
    private static RateLimitPartition<(ulong, bool)> LimitAtOnce(HttpContext context, WebSettings settings)
    {
        if (IsChat(context))
            return RateLimitPartition.GetNoLimiter((Nobody, false));

        bool isDownload = IsDownload(context);
        return RateLimitPartition.GetConcurrencyLimiter((SubnetOf(context), isDownload), _ => isDownload
            ? new ConcurrencyLimiterOptions { PermitLimit = DownloadsAtOnce, QueueLimit = settings.ConnectionsPerAddress }
            : new ConcurrencyLimiterOptions { PermitLimit = settings.RequestsAtOnce, QueueLimit = MaxWaiting });
    }

    /// <summary>
    /// Limits parallel uploads, as each may take long, and is in memory meanwhile, or on the disk if it comes from a page. Further ones wait
    /// before they are read.
    /// </summary>
    private static RateLimitPartition<(ulong, bool)> LimitUploads(HttpContext context, int mostWaiting)
    {
        if (!IsUpload(context))
            return RateLimitPartition.GetNoLimiter((Nobody, false));

        bool isPage = context.GetEndpoint()!.Metadata.GetMetadata<PageActionDescriptor>() is not null;
        return RateLimitPartition.GetConcurrencyLimiter((SubnetOf(context), isPage), _ =>
            new ConcurrencyLimiterOptions { PermitLimit = isPage ? PageUploadsAtOnce : UploadsAtOnce, QueueLimit = mostWaiting });
    }

    private static bool IsUpload(HttpContext context) =>
        HttpMethods.IsPost(context.Request.Method) && context.GetEndpoint()?.Metadata.GetMetadata<EnableRateLimitingAttribute>()?.PolicyName == Uploads;

    /// <summary>Limits POST requests only: opening the page of a form tries nothing and stores nothing.</summary>
    private static void PerMinute(RateLimiterOptions limiter, string policy, int count) => limiter.AddPolicy(policy, context => HttpMethods.IsPost(context.Request.Method)
        ? RateLimitPartition.GetFixedWindowLimiter(SubnetOf(context), _ => new FixedWindowRateLimiterOptions { PermitLimit = count, Window = TimeSpan.FromMinutes(1) })
        : RateLimitPartition.GetNoLimiter(Nobody));

    /// <summary>
    /// Limits how many answers for one subnet are computed in parallel. Its other requests wait, so that threads are left for the requests of
    /// all others. Dispose the lease when the answer is ready.
    /// </summary>
    public static ValueTask<RateLimitLease> LimitConcurrencyAsync(ulong subnet, CancellationToken token = default) =>
        AnswersPerSubnet.AcquireAsync(subnet, cancellationToken: token);

    /// <summary>Applies the limit of parallel answers to a request. Sending the answer or receiving an upload does not count.</summary>
    public static async Task LimitConcurrencyAsync(HttpContext context, RequestDelegate next)
    {
        if (IsChat(context) || IsDownload(context) || IsUpload(context))
        {
            await next(context);
            return;
        }

        // Drop the body of the request, which may be an upload: the error page does not need it.
        if (context.Request.Path.StartsWithSegments("/error"))
        {
            (context.Request.ContentType, context.Request.ContentLength, context.Request.Body) = (null, null, Stream.Null);
        }
        else
        {
            // Allow long requests by POST only. Pages take uploads in this way, but would allow any other request to be as long.
            if (context.Features.Get<IHttpMaxRequestBodySizeFeature>() is { IsReadOnly: false } size)
                size.MaxRequestBodySize = MaxRequestBytes;

            // Buffer the whole request first, or a slow sender would hold up the rest of the subnet.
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
    /// Drains the request after a refusal (lingering close). Browsers read no answer before they have sent everything, and the server hangs
    /// up five seconds after it has refused an upload, so hardly anybody would read the reason.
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
            // The rest of the request cannot be received.
            context.Abort();
        }
    }

    /// <summary>
    /// Answers 429 if a quota is used up, see <see cref="SubnetQuotas"/>, and with the fitting status if a request is too long or malformed.
    /// </summary>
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

    /// <summary>Client subnet, see <see cref="ClientSubnet"/>.</summary>
    public static ulong SubnetOf(HttpContext context) => ClientSubnet.Of(context.Connection.RemoteIpAddress ?? IPAddress.Loopback);
}
