/*
 * Shows a forum post with its comments and reactions, and handles commenting, reacting and
 * removing. ShowAsync loads everything for the id in the route. The posts ask guests to sign in,
 * leave the work to Forum, and on success redirect, so that reloading the page does not send the
 * form again.
 */
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

public sealed class PostModel(Forum forum) : SitePage
{
    public ForumPostSummary Post { get; private set; } = new();
    public string Text { get; private set; } = "";
    public List<ForumLine> Comments { get; private set; } = [];

    /// <summary>
    /// Computed from Post at each read, so the counts are those of the post that ShowAsync has
    /// loaded.
    /// </summary>
    public (ReactionKind Kind, string Sign, int Count)[] Reactions =>
    [
        (ReactionKind.Like, "👍", Post.reactionCounts.like), (ReactionKind.Love, "❤", Post.reactionCounts.love), (ReactionKind.Laugh, "😄", Post.reactionCounts.laugh),
        (ReactionKind.Wow, "😮", Post.reactionCounts.wow), (ReactionKind.Sad, "😢", Post.reactionCounts.sad)
    ];

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        string id = RouteText("id");
        if (await forum.ReadAsync(id, T.Locale) is not { } post)
            return NotFound();
        Post = post;
        // The text comes from a second lookup, which holds it in several languages; Pick chooses
        // by the visitor's locale. If that lookup finds nothing, Pick gets an empty list.
        Text = SiteContent.Pick((await forum.FindAsync(id))?.Texts ?? [], T.Locale);
        Comments = await forum.CommentsAsync(id);
        return Page();
    }

    public async Task<IActionResult> OnPostCommentAsync(string id, string text = "")
    {
        if (Me is null)
            return Challenge();
        int code = await forum.CommentAsync(Me.Id, id, text);
        return code == WebCode.Ok ? Redirect($"/forum/post/{id}") : Refuse(TextFor(code));
    }

    public async Task<IActionResult> OnPostReactAsync(string id, ReactionKind kind)
    {
        if (Me is null)
            return Challenge();
        await forum.ReactAsync(Me.Id, id, kind);
        return Redirect($"/forum/post/{id}");
    }

    /// <summary>
    /// Forum receives the whole account rather than its id and decides whether the player may
    /// remove the post. False becomes Forbid.
    /// </summary>
    public async Task<IActionResult> OnPostRemoveAsync(string id) => Me is null ? Challenge() : await forum.RemovePostAsync(Me, id) ? Finish(T["WebRemoved"], "/forum") : Forbid();

    /// <summary>
    /// The comment is found by its own number; the post's id only serves for the way back.
    /// </summary>
    public async Task<IActionResult> OnPostRemoveCommentAsync(string id, long comment) =>
        Me is null ? Challenge() : await forum.RemoveCommentAsync(Me, comment) ? Finish(T["WebRemoved"], $"/forum/post/{id}") : Forbid();
}
