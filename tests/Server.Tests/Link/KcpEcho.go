// Sends every message back, by the KCP that Debian ships. Reads datagrams from a UDP port that it prints.
package main

import (
	"fmt"
	"net"
	"time"

	"github.com/xtaci/kcp-go"
)

func main() {
	socket, _ := net.ListenUDP("udp", &net.UDPAddr{IP: net.IPv4(127, 0, 0, 1)})
	var peer *net.UDPAddr
	session := kcp.NewKCP(0, func(datagram []byte, size int) { socket.WriteToUDP(datagram[:size], peer) })
	session.SetMtu(1195)
	session.NoDelay(1, 10, 0, 1)
	session.WndSize(32, 128)
	fmt.Println(socket.LocalAddr().(*net.UDPAddr).Port)

	buffer := make([]byte, 200000)
	for end := time.Now().Add(2 * time.Minute); time.Now().Before(end); session.Update() {
		socket.SetReadDeadline(time.Now().Add(5 * time.Millisecond))
		if size, from, err := socket.ReadFromUDP(buffer); err == nil {
			peer = from
			session.Input(buffer[:size], true, false)
		}
		for size := session.Recv(buffer); size > 0; size = session.Recv(buffer) {
			session.Send(buffer[:size])
		}
	}
}
