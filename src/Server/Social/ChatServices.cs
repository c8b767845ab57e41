/*
 * Registers the chat's services and maps its WebSocket endpoint.
 */
namespace Vantrel.Server;

public static class ChatServices
{
    public static void AddChat(this IServiceCollection services, IConfiguration configuration)
    {
        services.AddSettings<ChatSettings>(configuration, "Chat");
        // Singleton, as all connections must share one socket table.
        services.AddSingleton<ChatSockets>();
        services.AddSingleton<ChatLog>();
        services.AddScoped<Chat>();
    }

    public static void MapChat(this WebApplication server)
    {
        // Without this, IsWebSocketRequest stays false and RunAsync answers 400.
        server.UseWebSockets();
        server.Map($"/{WebPaths.ChatSocket}", (HttpContext context, ChatSockets sockets) => sockets.RunAsync(context));
    }
}
