/*
 * Lists shared designs, the newest from everyone and those of the signed-in player, who can remove
 * their own.
 */
using Microsoft.AspNetCore.Mvc;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server.Pages;

public sealed class UserDefineModel(SharedDesigns designs) : SitePage
{
    public List<SharedDesign> Mine { get; private set; } = [];
    public List<SharedDesign> Newest { get; private set; } = [];

    public async Task OnGetAsync()
    {
        // Record and Json designs come from separate queries, so they are joined before sorting;
        // otherwise the 50 would not be the newest of both.
        Newest = [.. (await designs.ListAsync(DesignForm.Record, EUgcType.EUgcTypeAny))
            .Concat(await designs.ListAsync(DesignForm.Json, EUgcType.EUgcTypeAny)).OrderByDescending(static design => design.CreatedAt).Take(50)];
        // Guests have no designs of their own, so Mine stays empty for them.
        if (Me is not null)
            Mine = [.. await designs.ListAsync(DesignForm.Record, EUgcType.EUgcTypeAny, ownerId: Me.Id),
                .. await designs.ListAsync(DesignForm.Json, EUgcType.EUgcTypeAny, ownerId: Me.Id)];
    }

    public async Task<IActionResult> OnPostRemoveAsync(string code) =>
        Me is null ? Challenge() : await designs.RemoveAsync(Me.Id, code) ? Finish(T["WebRemoved"], "/UserDefine") : NotFound();
}
