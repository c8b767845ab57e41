/*
 * Serves shared vehicle and map designs in two protocols: JSON requests and replies for one form
 * of design, bare binary records for the other. MapDesigns registers the routes, with MapJson for
 * the upload and search of one kind of JSON design and MapRecord for the steps that record
 * endpoints share. The handlers leave storing, listing, voting and finding to SharedDesigns. A
 * client downloads in two steps: it looks up a share code to get an address, then fetches the
 * content from the UgcFile route, which serves both forms.
 */
using System.Net.Mime;
using System.Security.Cryptography;
using Microsoft.AspNetCore.Mvc;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

public static class DesignEndpoints
{
    // Base64 makes a design a third larger, and the JSON around it needs some room, too.
    private const int MaxRequestBytes = SharedDesigns.MaxBytes / 3 * 4 + (1 << 20);

    public static void MapDesigns(this IEndpointRouteBuilder endpoints)
    {
        endpoints.MapJson(WebPaths.UploadDesign, WebPaths.SearchDesign, EUgcType.EUgcTypeVehicle);
        endpoints.MapJson(WebPaths.UploadMap, WebPaths.SearchMap, EUgcType.EUgcTypeMap);
        // Both map lists ask for the JSON form only, so maps uploaded as records do not appear in
        // them.
        endpoints.MapGet(WebPaths.NewestMaps, static async (SharedDesigns designs) =>
            Reply.Of(new MapShareBrowseContent { userDefines = ToItems(await designs.ListAsync(DesignForm.Json, EUgcType.EUgcTypeMap)) }));
        endpoints.MapPost(WebPaths.SearchMapsByName, static async (MapShareSearchByNameRequest request, SharedDesigns designs) =>
            Reply.Of(new MapShareSearchContent { resUserDefines = ToItems(await designs.ListAsync(DesignForm.Json, EUgcType.EUgcTypeMap, request.definedName)) }));

        // Unlike the JSON upload, the kind of design comes from the command here and not from the
        // path, so it has to be checked before anything is stored.
        endpoints.MapRecord<CmdUploadUgc, RspUploadUgc>(WebPaths.UgcUpload, static async (command, me, _, designs) =>
        {
            if (me is null)
                return new RspUploadUgc { ErrorCode = ErrorCode.ErrorCodeInvalidUser };
            if (command.BinaryFile is not { Length: > 0 } content || command.UgcType is not (EUgcType.EUgcTypeVehicle or EUgcType.EUgcTypeMap))
                return new RspUploadUgc { ErrorCode = ErrorCode.ErrorCodeInvalidFile };
            // Only the limit is caught here, since it has an error code of its own. A
            // BadDataException passes on to MapRecord, which answers with ErrorCodeInvalidFile
            // from the last argument.
            try
            {
                return new RspUploadUgc { ErrorCode = ErrorCode.ErrorCodeSuccess, ShareCode = (await designs.ShareAsync(me.Id, DesignForm.Record, command.UgcType, content)).Code };
            }
            catch (LimitException)
            {
                return new RspUploadUgc { ErrorCode = ErrorCode.ErrorCodeOverSizeLimit };
            }
        }, static () => new RspUploadUgc { ErrorCode = ErrorCode.ErrorCodeInvalidFile })
        .WithMetadata(new RequestSizeLimitAttribute(MaxRequestBytes)).RequireRateLimiting(WebLimits.Uploads);

        endpoints.MapRecord<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, static async (command, me, _, designs) =>
        {
            // A list of the player's own designs needs a valid token, which tells who the player is.
            bool own = command.QueryType == EUgcQueryType.EUgcQueryTypeOwn;
            if (own && me is null)
                return new RspQueryUgc { ErrorCode = ErrorCode.ErrorCodeInvalidUser };

            var reply = new RspQueryUgc { ErrorCode = ErrorCode.ErrorCodeSuccess };
            // One listing serves all query types. The keyword counts only for a search, the flag
            // is set for the top likes and home lists, and the player's ID restricts the list only
            // for own designs. The check above has ruled out a missing player in that case, hence
            // me!.
            reply.UgcInfos.AddRange(await designs.DescribeAsync(await designs.ListAsync(DesignForm.Record, command.UgcType,
                command.QueryType == EUgcQueryType.EUgcQueryTypeSearch ? command.Keyword : "",
                command.QueryType is EUgcQueryType.EUgcQueryTypeTopLikes or EUgcQueryType.EUgcQueryTypeHome, own ? me!.Id : null)));
            return reply;
        }, static () => new RspQueryUgc { ErrorCode = ErrorCode.ErrorCodeInvalidFile });

        // The && binds more tightly than the ?:, so VoteAsync runs only for a like or a dislike.
        // Another vote type gets the same error code as a vote that VoteAsync turns down.
        endpoints.MapRecord<CmdVote, RspVote>(WebPaths.UgcVote, static async (command, me, _, designs) => new RspVote
        {
            ErrorCode = me is null ? ErrorCode.ErrorCodeInvalidUser : command.VoteType is EVoteType.EVoteTypeLike or EVoteType.EVoteTypeDislike
                && await designs.VoteAsync(me.Id, command.Guid, command.VoteType == EVoteType.EVoteTypeLike) ? ErrorCode.ErrorCodeSuccess : ErrorCode.ErrorCodeShareCodeNotExist
        }, static () => new RspVote { ErrorCode = ErrorCode.ErrorCodeInvalidFile });

        // Needs no token, as the account is ignored. The reply holds the server address and the
        // path separately, while the JSON search joins them into one URL.
        endpoints.MapRecord<CmdQueryUgcRemotePath, RspQueryUgcRemotePath>(WebPaths.UgcRemotePath, static async (command, _, address, designs) =>
            await designs.FindAsync(command.ShareCode, DesignForm.Record) is { } design
                ? new RspQueryUgcRemotePath
                {
                    ErrorCode = ErrorCode.ErrorCodeSuccess,
                    Url = address,
                    RemotePath = WebPaths.At(WebPaths.UgcFile, design.Code),
                    UgcType = design.Kind
                }
                : new RspQueryUgcRemotePath { ErrorCode = ErrorCode.ErrorCodeShareCodeNotExist },
            static () => new RspQueryUgcRemotePath { ErrorCode = ErrorCode.ErrorCodeShareCodeNotExist });

        // Stream the design from the disk: whole designs would fill the memory when many clients ask and read slowly.
        endpoints.MapGet(WebPaths.UgcFile, static async (string shareCode, SharedDesigns designs) =>
            await designs.FindAsync(shareCode) is not { } design || await designs.FetchAsync(design) is not { } content ? Results.NotFound()
            : design.Form == DesignForm.Record ? Results.File(content, MediaTypeNames.Application.Octet, "design")
            : Results.Stream(new CryptoStream(content, new ToBase64Transform(), CryptoStreamMode.Read), MediaTypeNames.Text.Plain));
    }

    /// <summary>
    /// The handlers capture the kind, so they cannot be static like the others. Each kind has its
    /// own pair of paths, and the path alone tells what an upload is.
    /// </summary>
    private static void MapJson(this IEndpointRouteBuilder endpoints, string upload, string search, EUgcType kind)
    {
        endpoints.MapPost(upload, async (Player me, Base64UploadRequest request, SharedDesigns designs) =>
        {
            // Base64 text decodes to at most three quarters of its length, 4 characters to 3
            // bytes, so a buffer as long as the text is large enough. A failure therefore means
            // malformed text and not lack of room. The unused end is cut off before the design is
            // stored.
            byte[] content = new byte[request.base64.Length];
            return !Convert.TryFromBase64String(request.base64, content, out int length) ? Reply.Refuse(WebCode.BadRequest)
                : Reply.Of(new ShareCodeResponse { shareCode = (await designs.ShareAsync(me.Id, DesignForm.Json, kind, content[..length])).Code });
        }).WithMetadata(new RequestSizeLimitAttribute(MaxRequestBytes)).RequireRateLimiting(WebLimits.Uploads);

        // A share code of the other kind counts as not found: the code of a map gives no result in
        // the vehicle search.
        endpoints.MapPost(search, async (ShareIdRequest request, HttpContext http, ServerAddress address, SharedDesigns designs) =>
            await designs.FindAsync(request.shareId, DesignForm.Json) is { } design && design.Kind == kind
                ? Reply.Of(new UserDefineInfo { url = $"{address.For(http)}/{WebPaths.At(WebPaths.UgcFile, design.Code)}" }) : Reply.Refuse(WebCode.NotFound));
    }

    /// <summary>Maps an endpoint whose requests and replies are bare records. The token in the record is the only proof of who the sender is.</summary>
    private static RouteHandlerBuilder MapRecord<TCommand, TReply>(this IEndpointRouteBuilder endpoints,
        string path, Func<TCommand, Account?, string, SharedDesigns, Task<TReply>> answer, Func<TReply> refuse)
        where TCommand : WireRecord, IUserAccountCommand, new() where TReply : WireRecord =>
        endpoints.MapPost(path, async (HttpContext context, ServerDb db, AccessTokens tokens, ServerAddress address, SharedDesigns designs) =>
        {
            // Set on both ways out of the try block, so that a refusal is sent as a record of the
            // same type as a normal reply.
            TReply reply;
            try
            {
                // The body is read whole because the token is inside the record: nothing is known
                // of the sender until it is parsed. The size limit on the upload route bounds this
                // buffer.
                var body = new MemoryStream();
                await context.Request.Body.CopyToAsync(body, context.RequestAborted);
                TCommand command = Wire.ReadKnownFields<TCommand>(body.ToArray());
                // Without a token there is no account, but the request goes on. Each handler
                // decides whether it needs a player: uploads, votes and own lists do, other
                // queries do not.
                Account? me = command.UserAccount?.AccessToken is { Length: > 0 } token ? await tokens.ReadAsync(token, db) : null;
                reply = await answer(command, me, address.For(context), designs);
            }
            catch (BadDataException)
            {
                reply = refuse();
            }

            // Errors travel in the ErrorCode of the record, and the HTTP status stays 200 for them
            // too.
            return Results.Bytes(Wire.Write(reply), "application/x-protobuf");
        });

    private static List<MapShareBrowseItem> ToItems(List<SharedDesign> designs) =>
        designs.ConvertAll(static design => new MapShareBrowseItem { DefineName = design.Name, ShareCode = design.Code, DownloadCount = design.DownloadCount });
}
