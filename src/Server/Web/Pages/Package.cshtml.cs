/*
 * Shows a package with its reviews, and lets signed-in players other than its owner review it.
 * ShowAsync loads the details, the ownership and the reviews; OnPostReviewAsync runs it first and
 * relies on what it has set.
 */
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

public sealed class PackageModel(ServerDb db, Catalogue catalogue, TimeProvider time) : SitePage
{
    private const int MaxReviewLength = 2000;

    public ModpackDetail Detail { get; private set; } = new();
    public List<(string Name, PackageReview Review)> Reviews { get; private set; } = [];
    /// <summary>
    /// Without a match, Find returns a default tuple whose Review is null, so this is null for
    /// guests and for players without a review in the list.
    /// </summary>
    public PackageReview? MyReview => Reviews.Find(review => review.Review.UserId == Me?.Id).Review;
    public bool IsMine { get; private set; }

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        string guid = RouteText("guid");
        if (await PackageEndpoints.DescribeAsync(guid, T.Locale, "", db, catalogue) is not { } detail)
            return NotFound();
        Detail = detail;
        IsMine = Me is not null && await db.Set<Package>().AnyAsync(package => package.Guid == guid && package.OwnerId == Me.Id);
        // The inner join supplies the reviewer's name and leaves out reviews whose account no
        // longer exists. Only the 100 newest are loaded.
        var reviews = await (from review in db.Set<PackageReview>()
                             join account in db.Set<Account>() on review.UserId equals account.Id
                             where review.Guid == guid
                             orderby review.CreatedAt descending
                             select new { account.NickName, review }).AsNoTracking().Take(100).ToListAsync();
        Reviews = reviews.ConvertAll(static row => (row.NickName, row.review));
        return Page();
    }

    public async Task<IActionResult> OnPostReviewAsync(string guid, bool yes, string text = "")
    {
        if (Me is null)
            return Challenge();
        // Needed before the next check, as ShowAsync sets IsMine, which is false until then. It
        // also stops reviews for packages that cannot be shown.
        if (await ShowAsync() is NotFoundResult missing)
            return missing;
        if (IsMine || text.Length > MaxReviewLength)
            return Refuse(T["WebBadRequest"]);

        // Package and player together form the key, so a player has one review for each package. A
        // second one overwrites the verdict, text and time of the first.
        PackageReview? review = await db.Set<PackageReview>().FindAsync(guid, Me.Id);
        if (review is null)
            db.Add(review = new PackageReview { Guid = guid, UserId = Me.Id });
        (review.IsYes, review.Text, review.CreatedAt) = (yes, text.Trim(), time.GetUtcNow().ToUnixTimeMilliseconds());
        await db.TrySaveAsync();
        return Finish(T["WebThanks"], $"/workshop-pack/{Uri.EscapeDataString(guid)}");
    }
}
