using Vantrel.Server;

await using WebApplication server = await ServerHost.CreateAsync(args);
await server.RunAsync();
