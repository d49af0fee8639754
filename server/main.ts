console.log('Tolvanex');
